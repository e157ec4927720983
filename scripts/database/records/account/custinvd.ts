import type { SaveOptions } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { dates } from '#session/formats/dates';
import { includedTax } from '#values/money';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

const chargeRecords = createRecordModule('Custinvd', {
  label: 'custinvd',
  key: 'cidid',
  filter: { rpdid: 'rpdid', ciinv: 'ciinv', date: 'ciddate', dateiso: 'ciddateiso' },
  sort: { order: ['ciinv', 'intSort'], intSort: 'cidseq' },
});

/** The answer to a question can set the price: `forceRate` for one piece, or `forceValue` for the whole line. */
export type ChargeableProduct = Partial<ReferenceData> & { forceRate?: string | number; forceValue?: string | number };

interface ChargesRequest {
  rpidnumber: string;
  chargeList?: readonly ChargeableProduct[];
  seq?: number;
  /** The invoice to which the lines belong. */
  ciinv?: string;
}

/** The price is only known if an answer has set it. Such a price includes the tax. */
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

  /** Leaves out products of the type "P", because the office charges them elsewhere. */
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
