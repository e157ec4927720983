import type { SaveOptions } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { dates } from '#session/formats/dates';
import { includedTax } from '#values/money';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

/**
 * Reads and saves the lines of invoices. `filter` defines the keys that callers can search by, each with its column.
 */
const chargeRecords = createRecordModule('Custinvd', {
  label: 'custinvd',
  key: 'cidid',
  filter: { rpdid: 'rpdid', ciinv: 'ciinv', date: 'ciddate', dateiso: 'ciddateiso' },
  sort: { order: ['ciinv', 'intSort'], intSort: 'cidseq' },
});

/**
 * A product that can be charged. Answers to questions can set its price: `forceRate` for one piece, and `forceValue`
 * for the whole line.
 */
export type ChargeableProduct = Partial<ReferenceData> & { forceRate?: string | number; forceValue?: string | number };

interface ChargesRequest {
  /** The job number. */
  rpidnumber: string;
  /** The products for which lines are added. */
  chargeList?: readonly ChargeableProduct[];
  /** The position of the first new line in the invoice. */
  seq?: number;
  /** The invoice to which the lines belong. */
  ciinv?: string;
}

/**
 * Returns the columns with the price and the tax of a new invoice line. The price is only known if the answer to a
 * question has set it (`forceRate` for one piece, `forceValue` in total). Such a price already includes the tax.
 */
function priceColumnsOf(product: ChargeableProduct) {
  const { forceRate: priceOfOne, forceValue: totalPrice } = product;
  const { ccode: taxCode = '', ccost: taxPercentage = '' } = productTax(product);
  const getIncludedTax = (price?: string | number) => price && includedTax(price, taxPercentage);
  return {
    cidrate: priceOfOne,
    cidratetax: getIncludedTax(priceOfOne),
    cidvalue: totalPrice,
    cidtax: getIncludedTax(totalPrice),
    gstcode: taxCode,
    cidtaxrate: taxPercentage,
  };
}

/** The lines of a job's invoices. */
export const custinvd = {
  ...chargeRecords,
  priceColumnsOf,

  /**
   * Adds a line to an invoice for each product. Products that the office charges elsewhere (type "P") are left out.
   * Ordinary products (type "I") get the quantity 1. Other entries, such as a total line, get 0.
   */
  addCharges: (
    { rpidnumber, chargeList: products = [], seq: firstPosition = 1, ciinv }: ChargesRequest,
    options?: SaveOptions,
  ) =>
    chargeRecords.save(
      products
        .filter(({ cdisplaycode: type }) => type !== 'P')
        .map((product, index) => {
          const { ccode: productCode, cdesc: description, cdisplaycode: type } = product;
          return {
            rpidnumber,
            ciinv,
            ciddesc: description,
            rpdid: productCode,
            cidtype: type,
            cidqty: type === 'I' ? '1' : '0',
            ciddate: dates.toLong(dates.workDay()),
            ciddateiso: dates.workDay(),
            ...priceColumnsOf(product),
            cidseq: String(firstPosition + index),
          };
        }),
      options,
    ),
};
