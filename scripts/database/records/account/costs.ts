/*
 * Reads and saves the rows of `Costs`, and turns a list of products into new lines of a cost
 * option. Both use the same record module, and the tax of each line comes from `productTax`.
 */
import type { ReferenceData } from '#database/rows';
import { createRecordModule } from '../base/record';
import { productTax } from './prices';

const costLineRecords = createRecordModule('Costs', {
  label: 'Costs',
  key: 'costid',
  filter: { type: ['in', 'coststype'], chid: 'chid' },
  sort: { order: 'chid' },
});

interface CostsRequest {
  rpidnumber: string;
  costsList?: readonly Partial<ReferenceData>[];
  seq?: number;
  /** The cost option to which the lines belong. */
  chid?: string;
}

/** The lines of a job's cost options (`costsh`). */
export const costs = {
  ...costLineRecords,

  /** The new lines have no price yet. */
  addCosts: ({ rpidnumber, costsList: products = [], seq: firstPosition = 1, chid }: CostsRequest) =>
    costLineRecords.save(
      products.map((product, index) => {
        const { ccode: productCode, cdesc: description, cdisplaycode: type, ctax: taxCode } = product;
        // This code can differ from the product's own `ctax`, so the line stores both.
        const { ccode: validTaxCode, ccost: taxPercentage } = productTax(product);
        // Only type "I" starts with the quantity 1. Positions continue from `seq`: with 4, two
        // products get "4" and "5".
        return {
          rpidnumber,
          chid,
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
