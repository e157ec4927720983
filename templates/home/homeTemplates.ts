import { html, nothing } from 'lit';
import { eventMapButton } from '#core/maps/mapButton';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import type { Chat, Code, Diary, Event } from '#database/rows';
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

const formatDayAndTime = (day: string, time: string): string => `${dates.display(day)} ${measures.displayTime(time)}`;

/** An appointment or task of today. If its job was cancelled, it is shown in a faded colour. */
export const homeDiaryTemplate = {
  row({ diary, removal }: HomeEntry) {
    const className = isCancelled(removal) ? 'homeFaded' : '';
    return html`
      ${diary.ddtime ? html`<time class=${className}>${measures.displayTime(diary.ddtime)}</time>` : nothing}
      <div>
        <b class=${className}>${translate(diary.dddesc)}</b>
        ${removal.rnumber ? html`<span class="homeText">${joinWithDashes(removal.rnumber, clientName(removal))}</span>` : nothing}
        ${isCancelled(removal) ? html`<span class="state homeCancelled">${icon('void')}${translate('CANCELLED')}</span>` : nothing}
      </div>
      ${icon('next')}`;
  },
};

/** Returns with whom the user has exchanged a message: the recipient of their own messages, or else the sender. */
function otherPerson({ chtype, chmobile, chfrom, chfromname, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile;
  return chfrom === current.user.ccode ? chtoname : chfromname;
}

/** A message in the inbox. Its subject is bold until it was read. A text message has no subject, but shows its text. */
export const homeMessagesTemplate = {
  row(message: Chat) {
    const { chtype, chsubject, chmessage, chread, chdateiso, chtime, chnumber } = message;
    const isTextMessage = chtype === 'SMS';
    const title = isTextMessage ? chmessage : chsubject;
    return html`
      <div>
        ${chread === 'Y' ? html`<span class="homeRead">${title}</span>` : html`<b>${title}</b>`}
        <span class="homeText">${joinWithDashes(formatDayAndTime(chdateiso, chtime), otherPerson(message), keyOrBlank(chnumber))}</span>
        ${isTextMessage ? nothing : html`<span class="sub">${shorten(chmessage, 50)}</span>`}
      </div>
      ${icon('next')}`;
  },
};

export const homeNewsTemplate = {
  row: ({ ddcomment, dddateiso, ddtime, dddebrief }: Diary) => html`
    <div>
      <b>${ddcomment}</b>
      <span class="sub">${formatDayAndTime(dddateiso, ddtime)}</span>
      <div class="homeText">${richText(shortenMarkup(toHtml(dddebrief), 70, 69))}</div>
    </div>
    ${icon('next')}`,
};

export const homeTipsTemplate = {
  row: ({ cdesc, ccomments }: Code) => html`
    <div>
      <b>${translate(cdesc)}</b>
      <div class="homeText">${richText(translate(toHtml(ccomments)))}</div>
    </div>
    ${icon('next')}`,
};

/** An event that the app has logged, such as "User Logged Out", with the place where it happened. */
export const homeEventsTemplate = {
  row: ({ ebrief, erep, edateiso, etime, etype, enumber, elocation, edetails }: Event) => html`
    <div>
      <b>${translate(ebrief)}</b>
      <span class="sub">${erep} - ${formatDayAndTime(edateiso, etime)}${etype === 'Removals' ? ` - ${enumber}` : ''}</span>
      ${elocation ? html`<span class="sub">${elocation}</span>` : nothing}
      <span class="homeText">${edetails}</span>
    </div>`,
  actions: (event: Event) => eventMapButton(event),
};
