import type { Code } from '#database/rows';
import { dates } from '#session/formats/dates';
import { record } from '../base/record';
import { productTax } from './productTax';

const frame = record('Custinvd', {
  label: 'custinvd',
  key: 'cidid',
  filter: { rpdid: 'rpdid', ciinv: 'ciinv', date: 'ciddate', dateiso: 'ciddateiso' },
  sort: { order: ['ciinv', 'intSort'], intSort: 'cidseq' },
});

/** A charge code, with the rate and value that an answer of a review gave it. */
export type Charge = Partial<Code> & { forceRate?: string | number; forceValue?: string | number };

export interface ChargesRequest {
  rpidnumber: string;
  chargeList?: readonly Charge[];
  /** Number of the first new line. */
  seq?: number;
  /** The invoice that the lines belong to. */
  ciinv?: string;
}

/** The answer of a review is the whole price: no tax was reckoned with it. */
const taxOf = (code: Charge) => (code.forceRate ? {} : productTax(code));

/** The charge lines of a job. */
export const custinvd = {
  ...frame,

  /** Adds a line for each charge code; those of type "P" are charged elsewhere. */
  addCharges: ({ rpidnumber, chargeList = [], seq = 1, ciinv }: ChargesRequest) =>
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
          ciddate: dates.toLong(),
          ciddateiso: dates.toIso(),
          cidrate: code.forceRate,
          cidvalue: code.forceValue,
          gstcode: taxOf(code).ccode,
          cidtaxrate: taxOf(code).ccost,
          cidseq: String(seq + place),
        })),
    ),
};
