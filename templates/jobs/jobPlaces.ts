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
import type { Diary, Removal } from '#database/rows';
import { personName } from '#records/jobs/jobValues';
import { formatAccessObstacles, joinLines } from '#session/formats/textLines';
import { decodeNote } from '#values/text/notes';

const toRelatedRow = ({ rnumber, tableID }: Removal) => ({ rp: rnumber, table: 'removal', id: tableID }) as const;

/** The billing address of a job, with buttons for the map and for an e-mail. */
export function billingDetails(job: Removal): TemplateResult {
  const address = joinLines(job.rbilladd1, job.rbilladd2, job.rbillsub, job.rbillstate, job.rbillpost);
  return html`
    ${labelledValues([
      ['Name', job.rbillname],
      ['Address', address],
      ['Email', job.rbillemail],
      ['Phone', phoneValue(job.rbillattn)],
      ['Collection', job.rbillcollection],
      ['Order No', job.rorder],
    ])}
    <div class="summaryButtons">${addressMapButton('Billing', address)}${emailButton(job.rbillemail, toRelatedRow(job))}</div>`;
}

/**
 * The columns for the origin and for the destination of a job. Most of them differ by one letter only, "f" (from) or
 * "t" (to), as in `rfphone` and `rtphone`. The other ones are listed here.
 */
const columnsOfEnd = {
  Origin: { side: 'f', name: 'rname', map: 'rmapref', distance: 'rdistancef', email: 'remail', text: 'ddfrom' },
  Destination: { side: 't', name: 'rtname', map: 'rmapreft', distance: 'rdistance', email: 'rtemail', text: 'ddto' },
} as const;

type End = keyof typeof columnsOfEnd;

/**
 * Returns the address at one end of the move, and how to get in there. A diary entry may have another address than its
 * job.
 */
function addressAndAccess(end: End, job: Removal, entry?: Diary): [address: string, access: string] {
  const { side, text: typedText } = columnsOfEnd[end];
  if (!entry || !hasOwnAddress(entry, side)) return [joinLines(...jobAddress(job, side)), job[`r${side}access`]];
  if (!hasDiaryAddressFields()) return [entry[typedText], ''];
  return [joinLines(...addressFieldsOf(entry, side)) || entry[typedText], entry[`dd${side}access`]];
}

/** The details of the origin or the destination of a job, with buttons for the map, photos and an e-mail. */
export function placeDetails(end: End, job: Removal, entry?: Diary): TemplateResult {
  const { side, name, map, distance, email } = columnsOfEnd[end];
  const [address, access] = addressAndAccess(end, job, entry);
  return html`
    ${labelledValues([
      ['Name', personName(job, job[name])],
      ['Address', address],
      ['Access', formatAccessObstacles(access)],
      [mapOrFloorLabel(), job[map]],
      ['Distance', job[distance]],
      ['Email', job[email]],
      [end === 'Origin' ? 'Phone' : 'Contact', phoneValue(job[`r${side}phone`])],
      ['Mobile', phoneValue(job[`r${side}mobile`])],
      ['Contact', shouldShowContact() && job[`r${side}contact`]],
      ['Comments', !isHiddenInSummary(`${end} Comments`) && decodeNote(job[`r${side}comment`])],
    ])}
    ${addressButtons({ ...toRelatedRow(job), ref: end, desc: `${job.rnumber}: ${end}`, address, email: job[email] })}`;
}
