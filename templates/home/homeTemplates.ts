/*
 * Holds the row templates for five home lists: diary, messages, news, tips and events. Each row
 * takes one stored record, renames its columns to readable names and returns markup; only the
 * diary row takes an entry that pairs a diary record with its job. Messages, news and events share
 * one format for day and time. All rows except those of events end with a "next" icon, and events
 * have a map button as their action instead.
 */
import { html, nothing } from 'lit';
import { eventMapButton } from '#core/maps/mapButton';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import type { DiaryEntry, ReferenceData, StoredEvent, StoredMessage } from '#database/rows';
import type { HomeEntry } from '#forms/home/homeRows';
import { clientName, isCancelled } from '#records/jobs/jobValues';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';
import { shorten, shortenMarkup } from '#values/text/shorten';
import { joinWithDashes } from '#values/text/strings';
import { keyOrBlank } from '#values/varcheck';

/**
 * Joins the formatted day and time with one space. The diary row doesn't use it, because it shows
 * the time alone.
 */
const formatDayAndTime = (day: string, time: string): string => `${dates.display(day)} ${measures.displayTime(time)}`;

export const homeDiaryTemplate = {
  row({ diary, removal: job }: HomeEntry) {
    // An empty start time leaves out the whole time element, and the title then comes first.
    const { dddesc: description, ddtime: startTime } = diary;
    // Without a job number, the line with the number and the client's name is left out, so a
    // client's name never appears alone.
    const { rnumber: jobNumber } = job;
    // The same check fades the time and the title here and adds the "CANCELLED" label below, so
    // the two signs always appear together.
    const className = isCancelled(job) ? 'homeFaded' : '';
    return html`
      ${startTime ? html`<time class=${className}>${measures.displayTime(startTime)}</time>` : nothing}
      <div>
        <b class=${className}>${translate(description)}</b>
        ${jobNumber ? html`<span class="homeText">${joinWithDashes(jobNumber, clientName(job))}</span>` : nothing}
        ${isCancelled(job) ? html`<span class="state homeCancelled">${icon('void')}${translate('CANCELLED')}</span>` : nothing}
      </div>
      ${icon('next')}`;
  },
};

function otherPerson(message: StoredMessage): string {
  const { chtype: type, chmobile: phoneNumber, chfrom: senderCode } = message;
  const { chfromname: senderName, chtoname: recipientName } = message;
  // An SMS returns early with the phone number, so the sender's code matters only for other types.
  if (type === 'SMS') return phoneNumber;
  const isOwnMessage = senderCode === current.user.ccode;
  return isOwnMessage ? recipientName : senderName;
}

/** A text message (SMS) has no subject, so its text is the title. */
export const homeMessagesTemplate = {
  row(message: StoredMessage) {
    const { chtype: type, chsubject: subject, chmessage: text, chread: readFlag } = message;
    const { chdateiso: date, chtime: time, chnumber: jobNumber } = message;
    const isTextMessage = type === 'SMS';
    const isRead = readFlag === 'Y';
    // For an SMS the full text is already the title, which is why the shortened text below is left
    // out for it.
    const title = isTextMessage ? text : subject;
    return html`
      <div>
        ${isRead ? html`<span class="homeRead">${title}</span>` : html`<b>${title}</b>`}
        <span class="homeText">${joinWithDashes(formatDayAndTime(date, time), otherPerson(message), keyOrBlank(jobNumber))}</span>
        ${isTextMessage ? nothing : html`<span class="sub">${shorten(text, 50)}</span>`}
      </div>
      ${icon('next')}`;
  },
};

export const homeNewsTemplate = {
  row: ({ ddcomment: headline, dddateiso: date, ddtime: time, dddebrief: text }: DiaryEntry) => html`
    <div>
      <b>${headline}</b>
      <span class="sub">${formatDayAndTime(date, time)}</span>
      <div class="homeText">${richText(shortenMarkup(toHtml(text), 70, 69))}</div>
    </div>
    ${icon('next')}`,
};

export const homeTipsTemplate = {
  row: ({ cdesc: title, ccomments: text }: ReferenceData) => html`
    <div>
      <b>${translate(title)}</b>
      <div class="homeText">${richText(translate(toHtml(text)))}</div>
    </div>
    ${icon('next')}`,
};

export const homeEventsTemplate = {
  row(event: StoredEvent) {
    const { ebrief: summary, edetails: details, erep: user, elocation: address } = event;
    const { edateiso: date, etime: time, etype: type, enumber: jobNumber } = event;
    // Only an event of this type gets its number after the time, as in "user - day time - number".
    const isJobEvent = type === 'Removals';
    return html`
      <div>
        <b>${translate(summary)}</b>
        <span class="sub">${user} - ${formatDayAndTime(date, time)}${isJobEvent ? ` - ${jobNumber}` : ''}</span>
        ${address ? html`<span class="sub">${address}</span>` : nothing}
        <span class="homeText">${details}</span>
      </div>`;
  },
  actions: (event: StoredEvent) => eventMapButton(event),
};
