import type { TemplateResult } from 'lit';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import type { Contact } from '#database/rows';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { formatAccessObstacles } from '#session/formats/textLines';
import { translate } from '#session/language/translation';
import { contactAddress } from '#templates/summary/detailsAddressTemplate';

/**
 * A contact can be a person, a pet, a school or a house, so many of the values are empty. People have a "Last name",
 * and all others a "Name", in the same column.
 */
const valuesOf = (contact: Contact) => ({
  Title: contact.cctitle,
  'First Name': contact.ccfirst,
  'Last name': contact.ccname,
  Name: contact.ccname,
  Gender: contact.ccgender,
  Status: contact.ccmaritalstatus,
  'D.O.B': contact.ccdob,
  'Emp No': contact.ccemployeeno,
  Language: translate(contact.cclanguage),
  Nationality: contact.ccnationality,
  'Other Nat': contact.ccothernationality,
  Address: contactAddress(contact),
  Access: formatAccessObstacles(contact.ccaccess),
  Contact: contact.cccontact,
  Work: contact.ccwork,
  Mobile: contact.ccmobile,
  Fax: contact.ccfax,
  Email: contact.ccemail,
  'Second Email': contact.ccemail2,
  Web: contact.ccweb,
  'Permit Type': contact.ccdoctype,
  'Permit Name': contact.ccdocdetails,
  'Permit Start': contact.ccdocstart,
  'Permit Exp': contact.ccdocend,
  Type: contact.ccpropertytype,
  Size: contact.ccsize,
  Bedrooms: contact.ccbedrooms,
  Bathrooms: contact.ccbathrooms,
  Available: contact.ccdateavail,
  Visit: `${dates.display(contact.ccdateiso)} ${measures.displayTime(contact.cctimevisited)}`.trim(),
});

export type ContactLabel = keyof ReturnType<typeof valuesOf>;

/** `replacements` are shown in place of the stored values, such as a phone number with a button that calls it. */
export function contactDetails(
  contact: Contact,
  labels: ContactLabel[],
  replacements?: Partial<Record<ContactLabel, LabelledValue[1]>>,
): TemplateResult {
  const values = { ...valuesOf(contact), ...replacements };
  return labelledValues(labels.map((label) => [label, values[label]]));
}
