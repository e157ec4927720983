import type { Code } from '#database/rows';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

const frame = createRecordModule('Costs', {
  label: 'Costs',
  key: 'costid',
  filter: { type: ['in', 'coststype'], chid: 'chid' },
  sort: { order: 'chid' },
});

interface CostsRequest {
  rpidnumber: string;
  costsList?: readonly Partial<Code>[];
  /** Number of the first new line. */
  seq?: number;
  /** The cost option that the lines belong to. */
  chid?: string;
}

/** The cost lines of a job. */
export const costs = {
  ...frame,

  /** Adds a line for each cost code. */
  addCosts: ({ rpidnumber, costsList = [], seq = 1, chid }: CostsRequest) =>
    frame.save(
      costsList.map((code, place) => ({
        rpidnumber,
        chid,
        costsdesc: code.cdesc,
        cpdid: code.ccode,
        coststype: code.cdisplaycode,
        costsqtyest: code.cdisplaycode === 'I' ? '1' : '0',
        costspricegstcode: code.ctax,
        gstcode: productTax(code).ccode,
        costspricetaxrate: productTax(code).ccost,
        costssort: String(seq + place),
      })),
    ),
};
