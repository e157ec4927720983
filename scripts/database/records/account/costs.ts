import type { Code } from '#database/rows';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

/** Reads and saves the lines of cost options. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Costs', {
  label: 'Costs',
  key: 'costid',
  filter: { type: ['in', 'coststype'], chid: 'chid' },
  sort: { order: 'chid' },
});

interface CostsRequest {
  rpidnumber: string;
  /** The products for which lines are added. */
  costsList?: readonly Partial<Code>[];
  /** The number of the first new line. */
  seq?: number;
  /** The cost option to which the lines belong. */
  chid?: string;
}

/** The lines of a job's cost options, which are offers to the customer. */
export const costs = {
  ...baseModule,

  /** Adds a line for each product. Only real items (type "I") get a quantity, and totals don't. */
  addCosts: ({ rpidnumber, costsList = [], seq = 1, chid }: CostsRequest) =>
    baseModule.save(
      costsList.map((product, index) => ({
        rpidnumber,
        chid,
        costsdesc: product.cdesc,
        cpdid: product.ccode,
        coststype: product.cdisplaycode,
        costsqtyest: product.cdisplaycode === 'I' ? '1' : '0',
        costspricegstcode: product.ctax,
        gstcode: productTax(product).ccode,
        costspricetaxrate: productTax(product).ccost,
        costssort: String(seq + index),
      })),
    ),
};
