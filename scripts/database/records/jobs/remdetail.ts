import { record } from '../base/record';

const frame = record('Remdetail', { label: 'Account Item', key: 'rdid' });

// Offered by name; the app itself has no caller.
/** The account items of a job. */
export const remdetail = {
  ...frame,

  getCharges: frame.getByRp,

  /** Adds an item for each description. */
  addCharges: ({ rpidnumber, chargeList = [] }: { rpidnumber: string; chargeList?: readonly string[] }) =>
    frame.save(chargeList.map((rddesc) => ({ rpidnumber, rddesc, rdtype: 'I', rdqty: '1' }))),
};
