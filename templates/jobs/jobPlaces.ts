/*
 * Builds the billing, origin and destination details of a job, each a list of labelled values
 * followed by buttons for its address and email. `placeDetails` serves both ends of the move:
 * `columnsOfEnd` gives it the irregular column names, and the letter of the end builds the regular
 * ones. If a diary entry is passed, `addressAndAccess` may take the address and the access from
 * it, while the other values still come from the job.
 */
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

/**
 * Identifies the job as the row that the emails and address actions belong to. Both kinds of
 * details spread or pass this same object.
 */
const toRelatedRow = ({ rnumber, tableID }: Job) => ({ rp: rnumber, table: 'removal', id: tableID }) as const;

/**
 * The joined address is used twice, as the text shown and as the place for the map button, so the
 * two can't differ.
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
 * The names of most columns only differ in one letter, "f" (from) or "t" (to), as in `rfphone` and `rtphone`. These are
 * the others. `typed` is a diary entry's column for a typed address.
 */
const columnsOfEnd = {
  Origin: { letter: 'f', name: 'rname', map: 'rmapref', distance: 'rdistancef', email: 'remail', typed: 'ddfrom' },
  Destination: { letter: 't', name: 'rtname', map: 'rmapreft', distance: 'rdistance', email: 'rtemail', typed: 'ddto' },
} as const;

type PlaceName = keyof typeof columnsOfEnd;

/** An address of the diary entry takes precedence over that of the job. */
function addressAndAccess(end: PlaceName, job: Job, entry?: DiaryEntry): [address: string, access: string] {
  const { letter, typed: typedAddressColumn } = columnsOfEnd[end];
  // Address and access are chosen as a pair. Once the entry has its own address, the job's access
  // is no longer used, since it describes another place.
  if (!entry || !hasOwnAddress(entry, letter)) return [joinLines(...jobAddress(job, letter)), job[`r${letter}access`]];
  const typedAddress = entry[typedAddressColumn];
  // Without separate address fields in the diary there's only the typed address, and no access is
  // known for it.
  if (!hasDiaryAddressFields()) return [typedAddress, ''];
  // The typed address fills in when the separate fields are all blank. The access still comes from
  // the entry.
  return [joinLines(...addressFieldsOf(entry, letter)) || typedAddress, entry[`dd${letter}access`]];
}

export function placeDetails(end: PlaceName, job: Job, entry?: DiaryEntry): TemplateResult {
  // For "Destination", `letter` is "t", so the mobile number is read from `rtmobile`, whereas the
  // email column `rtemail` is looked up in `columns`.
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
