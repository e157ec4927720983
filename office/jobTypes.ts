import type { OfficeRow } from './company/createRows';
import type { OfficeDatabase } from './officeDatabase';
import { chargePrice } from './prices';

/** Creates an invoice if the job has no open one. */
function getOpenInvoice(database: OfficeDatabase, rpidnumber: string, user: string): OfficeRow {
  const openInvoice = database
    .rows('Custinvh')
    .find((invoice) => invoice.rpidnumber === rpidnumber && invoice.cihupdated === 'N');
  const customerName = database.find('Removal', rpidnumber)?.row.rname ?? '';
  return openInvoice ?? database.save('Custinvh', { rpidnumber, cihname: customerName, cihupdated: 'N' }, user).row;
}

/**
 * `types` are the kinds of job that the crew has selected, such as "LOCAL". The device receives the charges with its
 * next sync.
 */
export function addJobTypeCharges(database: OfficeDatabase, rpidnumber: string, types: string[], user: string): void {
  if (!database.has('Removal', rpidnumber)) return;
  const { ciinv = '' } = getOpenInvoice(database, rpidnumber, user);
  for (const type of types) {
    const description = database
      .rows('Code')
      .find(({ ctype, ccode }) => ctype === 'TYPE OF JOB' && ccode === type)?.cdesc;
    const charge = {
      rpidnumber,
      ciinv,
      ciddesc: description ?? type,
      rpdid: 'MOVE',
      cidtype: 'I',
      cidqty: '1',
      gstcode: 'VAT',
    };
    database.save('Custinvd', { ...charge, ...chargePrice(database, charge) }, user);
  }
}
