import type { SaveOptions } from '#database/database';
import type { Code } from '#database/rows';
import { dates } from '#session/formats/dates';
import { includedTax } from '#values/money';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

const frame = createRecordModule('Custinvd', {
  label: 'custinvd',
  key: 'cidid',
  filter: { rpdid: 'rpdid', ciinv: 'ciinv', date: 'ciddate', dateiso: 'ciddateiso' },
  sort: { order: ['ciinv', 'intSort'], intSort: 'cidseq' },
});

/** A charge code, with the rate and value that an answer of a review gave it. */
export type ChargeCode = Partial<Code> & { forceRate?: string | number; forceValue?: string | number };

interface ChargesRequest {
  rpidnumber: string;
  chargeList?: readonly ChargeCode[];
  /** Number of the first new line. */
  seq?: number;
  /** The invoice that the lines belong to. */
  ciinv?: string;
}

/** What a line of this product says of its price. One that an answer gave is the whole price: the tax is in it. */
function priceColumnsOf(code: ChargeCode) {
  const { forceRate: cidrate, forceValue: cidvalue } = code;
  const { ccode: gstcode = '', ccost: cidtaxrate = '' } = productTax(code);
  const tax = (price?: string | number) => price && includedTax(price, cidtaxrate);
  return { cidrate, cidratetax: tax(cidrate), cidvalue, cidtax: tax(cidvalue), gstcode, cidtaxrate };
}

/** The charge lines of a job. */
export const custinvd = {
  ...frame,
  priceColumnsOf,

  /** Adds a line for each charge code; those of type "P" are charged elsewhere. */
  addCharges: ({ rpidnumber, chargeList = [], seq = 1, ciinv }: ChargesRequest, options?: SaveOptions) =>
    frame.save(
      chargeList
        .filter((code) => code.cdisplaycode !== 'P')
        .map((code, place) => ({
          rpidnumber,
          ciinv,
          ciddesc: code.cdesc,
          rpdid: code.ccode,
          cidtype: code.cdisplaycode,
          cidqty: code.cdisplaycode === 'I' ? '1' : '0',
          ciddate: dates.toLong(dates.workDay()),
          ciddateiso: dates.workDay(),
          ...priceColumnsOf(code),
          cidseq: String(seq + place),
        })),
      options,
    ),
};
