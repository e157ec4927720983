import type { ReferenceData } from '#database/rows';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

/**
 * Reads and saves the lines of cost options, which are offers to the customer. `filter` maps the keys by which callers
 * can search to columns.
 */
const costLineRecords = createRecordModule('Costs', {
  label: 'Costs',
  key: 'costid',
  filter: { type: ['in', 'coststype'], chid: 'chid' },
  sort: { order: 'chid' },
});

interface CostsRequest {
  /** The job number. */
  rpidnumber: string;
  /** The products for which lines are added. */
  costsList?: readonly Partial<ReferenceData>[];
  /** The position of the first new line in the cost option. */
  seq?: number;
  /** The cost option to which the lines belong. */
  chid?: string;
}

/** The lines of a job's cost options, which are offers to the customer. */
export const costs = {
  ...costLineRecords,

  /**
   * Adds a line to a cost option for each product, without a price. Ordinary products (type "I") get the quantity 1.
   * Other entries, such as a total line, get 0.
   */
  addCosts: ({ rpidnumber, costsList: products = [], seq: firstPosition = 1, chid }: CostsRequest) =>
    costLineRecords.save(
      products.map((product, index) => {
        const { ccode: productCode, cdesc: description, cdisplaycode: type, ctax: taxCode } = product;
        const { ccode: validTaxCode, ccost: taxPercentage } = productTax(product);
        return {
          rpidnumber,
          chid, // the cost option
          costsdesc: description,
          cpdid: productCode,
          coststype: type,
          costsqtyest: type === 'I' ? '1' : '0',
          costspricegstcode: taxCode,
          gstcode: validTaxCode,
          costspricetaxrate: taxPercentage,
          costssort: String(firstPosition + index),
        };
      }),
    ),
};
