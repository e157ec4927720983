import { html, type TemplateResult } from 'lit';
import { addressButton } from '#core/maps/mapButton';
import { emailButton, phoneValue, placeButtons } from '#core/summary/contactViews';
import { addressFieldsOf, hasOwnAddress, jobAddress } from '#core/summary/places';
import { isEntryAddressEnabled, isHiddenInSummary, mapLabel, shouldShowContact } from '#core/summary/summarySettings';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Diary, Removal } from '#database/rows';
import { personName } from '#records/jobs/jobValues';
import { accessLines, joinLines } from '#session/formats/textLines';
import { decodeNote } from '#values/text/notes';

const about = ({ rnumber, tableID }: Removal) => ({ rp: rnumber, table: 'removal', id: tableID }) as const;

export function billing(job: Removal): TemplateResult {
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
    <div class="summaryButtons">${addressButton('Billing', address)}${emailButton(job.rbillemail, about(job))}</div>`;
}

/** Most columns of the two ends differ by one letter, "from" or "to"; these are the others. */
const ends = {
  Origin: { side: 'f', name: 'rname', map: 'rmapref', distance: 'rdistancef', email: 'remail', text: 'ddfrom' },
  Destination: { side: 't', name: 'rtname', map: 'rmapreft', distance: 'rdistance', email: 'rtemail', text: 'ddto' },
} as const;

type End = keyof typeof ends;

/** A visit may go to another address than the job's own. */
function whereabouts(end: End, job: Removal, entry?: Diary): [address: string, access: string] {
  const { side, text } = ends[end];
  if (!entry || !hasOwnAddress(entry, side)) return [joinLines(...jobAddress(job, side)), job[`r${side}access`]];
  if (!isEntryAddressEnabled()) return [entry[text], ''];
  return [joinLines(...addressFieldsOf(entry, side)) || entry[text], entry[`dd${side}access`]];
}

export function placeDetails(end: End, job: Removal, entry?: Diary): TemplateResult {
  const { side, name, map, distance, email } = ends[end];
  const [address, access] = whereabouts(end, job, entry);
  return html`
    ${labelledValues([
      ['Name', personName(job, job[name])],
      ['Address', address],
      ['Access', accessLines(access)],
      [mapLabel(), job[map]],
      ['Distance', job[distance]],
      ['Email', job[email]],
      [end === 'Origin' ? 'Phone' : 'Contact', phoneValue(job[`r${side}phone`])],
      ['Mobile', phoneValue(job[`r${side}mobile`])],
      ['Contact', shouldShowContact() && job[`r${side}contact`]],
      ['Comments', !isHiddenInSummary(`${end} Comments`) && decodeNote(job[`r${side}comment`])],
    ])}
    ${placeButtons({ ...about(job), ref: end, desc: `${job.rnumber}: ${end}`, address, email: job[email] })}`;
}
