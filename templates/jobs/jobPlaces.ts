import { html, type TemplateResult } from 'lit';
import { addressMapButton } from '#core/maps/mapButton';
import { addressButtons, emailButton, phoneValue } from '#core/summary/contactViews';
import { addressFieldsOf, hasOwnAddress, jobAddress } from '#core/summary/places';
import {
  hasDiaryAddressFields,
  isHiddenInSummary,
  mapOrFloorLabel,
  shouldShowContact,
} from '#core/summary/summarySettings';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { DiaryEntry, Job } from '#database/rows';
import { personName } from '#records/jobs/jobValues';
import { formatAccessObstacles, joinLines } from '#session/formats/textLines';
import { decodeNote } from '#values/text/notes';

/** Returns the reference to the job that is stored with its photos and e-mails. */
const toRelatedRow = ({ rnumber, tableID }: Job) => ({ rp: rnumber, table: 'removal', id: tableID }) as const;

/**
 * Shows who pays for a job, with buttons that open the billing address on the map and write an e-mail. The office
 * stores the phone number for the invoice in `rbillattn`.
 */
export function billingDetails(job: Job): TemplateResult {
  const { rbillname: name, rbillemail: email, rbillattn: phone } = job;
  const { rbillcollection: collection, rorder: orderNumber } = job;
  const address = joinLines(job.rbilladd1, job.rbilladd2, job.rbillsub, job.rbillstate, job.rbillpost);
  return html`
    ${labelledValues([
      ['Name', name],
      ['Address', address],
      ['Email', email],
      ['Phone', phoneValue(phone)],
      ['Collection', collection],
      ['Order No', orderNumber],
    ])}
    <div class="summaryButtons">${addressMapButton('Billing', address)}${emailButton(email, toRelatedRow(job))}</div>`;
}

/**
 * The columns for the origin and the destination of a move. Most of their names differ by one letter only, "f" (from)
 * or "t" (to), as in `rfphone` and `rtphone`. The columns with other names are listed here. `typed` is the column of a
 * diary entry for a typed address. The others belong to the job.
 */
const columnsOfEnd = {
  Origin: { letter: 'f', name: 'rname', map: 'rmapref', distance: 'rdistancef', email: 'remail', typed: 'ddfrom' },
  Destination: { letter: 't', name: 'rtname', map: 'rmapreft', distance: 'rdistance', email: 'rtemail', typed: 'ddto' },
} as const;

type PlaceName = keyof typeof columnsOfEnd;

/**
 * Returns the address at the origin or the destination of a move, and how to get in there, such as "Stairs". If the
 * diary entry has an address of its own, it takes precedence over the address of the job.
 */
function addressAndAccess(end: PlaceName, job: Job, entry?: DiaryEntry): [address: string, access: string] {
  const { letter, typed: typedAddressColumn } = columnsOfEnd[end];
  if (!entry || !hasOwnAddress(entry, letter)) return [joinLines(...jobAddress(job, letter)), job[`r${letter}access`]];
  const typedAddress = entry[typedAddressColumn];
  if (!hasDiaryAddressFields()) return [typedAddress, ''];
  return [joinLines(...addressFieldsOf(entry, letter)) || typedAddress, entry[`dd${letter}access`]];
}

/**
 * Shows the origin or the destination of a move: address, access and contact, with buttons for the map, photos and an
 * e-mail.
 */
export function placeDetails(end: PlaceName, job: Job, entry?: DiaryEntry): TemplateResult {
  // The names of most columns contain the letter "f" (from) or "t" (to), such as `rfphone` and `rtphone`.
  const { letter, ...columns } = columnsOfEnd[end];
  const name = personName(job, job[columns.name]);
  const email = job[columns.email];
  const [address, access] = addressAndAccess(end, job, entry);
  return html`
    ${labelledValues([
      ['Name', name],
      ['Address', address],
      ['Access', formatAccessObstacles(access)],
      [mapOrFloorLabel(), job[columns.map]],
      ['Distance', job[columns.distance]],
      ['Email', email],
      [end === 'Origin' ? 'Phone' : 'Contact', phoneValue(job[`r${letter}phone`])],
      ['Mobile', phoneValue(job[`r${letter}mobile`])],
      ['Contact', shouldShowContact() && job[`r${letter}contact`]],
      ['Comments', !isHiddenInSummary(`${end} Comments`) && decodeNote(job[`r${letter}comment`])],
    ])}
    ${addressButtons({ ...toRelatedRow(job), ref: end, desc: `${job.rnumber}: ${end}`, address, email })}`;
}
