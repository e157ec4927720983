import type { SaveOptions } from '#database/database';
import type { Code } from '#database/rows';
import { dates } from '#session/formats/dates';
import { includedTax } from '#values/money';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

/** Reads and saves the lines of invoices. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Custinvd', {
  label: 'custinvd',
  key: 'cidid',
  filter: { rpdid: 'rpdid', ciinv: 'ciinv', date: 'ciddate', dateiso: 'ciddateiso' },
  sort: { order: ['ciinv', 'intSort'], intSort: 'cidseq' },
});

/**
 * A product that can be charged. If the answer to a question has set its price, `forceRate` and `forceValue` hold it.
 */
export type ChargeableProduct = Partial<Code> & { forceRate?: string | number; forceValue?: string | number };

interface ChargesRequest {
  rpidnumber: string;
  /** The products for which lines are added. */
  chargeList?: readonly ChargeableProduct[];
  /** The number of the first new line. */
  seq?: number;
  /** The invoice to which the lines belong. */
  ciinv?: string;
}

/** Returns the columns with the price and the tax of a new line. A price from an answer already includes the tax. */
function priceColumnsOf(product: ChargeableProduct) {
  const { forceRate: cidrate, forceValue: cidvalue } = product;
  const { ccode: gstcode = '', ccost: cidtaxrate = '' } = productTax(product);
  const getIncludedTax = (price?: string | number) => price && includedTax(price, cidtaxrate);
  return {
    cidrate,
    cidratetax: getIncludedTax(cidrate),
    cidvalue,
    cidtax: getIncludedTax(cidvalue),
    gstcode,
    cidtaxrate,
  };
}

/** The lines of a job's invoices. */
export const custinvd = {
  ...baseModule,
  priceColumnsOf,

  /** Adds a line for each product, except for those of the type "P", which are not charged here. */
  addCharges: ({ rpidnumber, chargeList = [], seq = 1, ciinv }: ChargesRequest, options?: SaveOptions) =>
    baseModule.save(
      chargeList
        .filter((product) => product.cdisplaycode !== 'P')
        .map((product, index) => ({
          rpidnumber,
          ciinv,
          ciddesc: product.cdesc,
          rpdid: product.ccode,
          cidtype: product.cdisplaycode,
          cidqty: product.cdisplaycode === 'I' ? '1' : '0',
          ciddate: dates.toLong(dates.workDay()),
          ciddateiso: dates.workDay(),
          ...priceColumnsOf(product),
          cidseq: String(seq + index),
        })),
      options,
    ),
};
