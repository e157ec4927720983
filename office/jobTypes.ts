import type { OfficeRow } from './company/createRows';
import type { OfficeDatabase } from './officeDatabase';
import { chargePrice } from './prices';

/** The account on which a job's charges stand until they are invoiced. */
function openAccount(books: OfficeDatabase, rpidnumber: string, user: string): OfficeRow {
  const open = books.rows('Custinvh').find((row) => row.rpidnumber === rpidnumber && row.cihupdated === 'N');
  const name = books.find('Removal', rpidnumber)?.row.rname ?? '';
  return open ?? books.save('Custinvh', { rpidnumber, cihname: name, cihupdated: 'N' }, user).row;
}

/**
 * A crew asks for kinds of job, such as "Local move", and the office puts their charges on the account.
 * The device sees them with its next sync.
 */
export function addJobTypeCharges(books: OfficeDatabase, rpidnumber: string, types: string[], user: string): void {
  if (!books.has('Removal', rpidnumber)) return;
  const { ciinv = '' } = openAccount(books, rpidnumber, user);
  for (const type of types) {
    const name = books.rows('Code').find(({ ctype, ccode }) => ctype === 'TYPE OF JOB' && ccode === type)?.cdesc;
    const line = { rpidnumber, ciinv, ciddesc: name ?? type, rpdid: 'MOVE', cidtype: 'I', cidqty: '1', gstcode: 'VAT' };
    books.save('Custinvd', { ...line, ...chargePrice(books, line) }, user);
  }
}
