import { html, nothing } from 'lit';
import { eventButton } from '#core/maps/mapButton';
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

const when = (day: string, time: string): string => `${dates.display(day)} ${measures.displayTime(time)}`;

export const homeDiaryTemplate = {
  row({ diary, removal }: HomeEntry) {
    const look = isCancelled(removal) ? 'homeFaded' : '';
    return html`
      ${diary.ddtime ? html`<time class=${look}>${measures.displayTime(diary.ddtime)}</time>` : nothing}
      <div>
        <b class=${look}>${translate(diary.dddesc)}</b>
        ${removal.rnumber ? html`<span class="homeText">${joinWithDashes(removal.rnumber, clientName(removal))}</span>` : nothing}
        ${isCancelled(removal) ? html`<span class="state homeCancelled">${icon('void')}${translate('CANCELLED')}</span>` : nothing}
      </div>
      ${icon('next')}`;
  },
};

function otherParty({ chtype, chmobile, chfrom, chfromname, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile;
  return chfrom === current.user.ccode ? chtoname : chfromname;
}

export const homeMessagesTemplate = {
  row(message: Chat) {
    const { chtype, chsubject, chmessage, chread, chdateiso, chtime, chnumber } = message;
    const isText = chtype === 'SMS';
    const title = isText ? chmessage : chsubject;
    return html`
      <div>
        ${chread === 'Y' ? html`<span class="homeRead">${title}</span>` : html`<b>${title}</b>`}
        <span class="homeText">${joinWithDashes(when(chdateiso, chtime), otherParty(message), keyOrBlank(chnumber))}</span>
        ${isText ? nothing : html`<span class="sub">${shorten(chmessage, 50)}</span>`}
      </div>
      ${icon('next')}`;
  },
};

export const homeNewsTemplate = {
  row: ({ ddcomment, dddateiso, ddtime, dddebrief }: Diary) => html`
    <div>
      <b>${ddcomment}</b>
      <span class="sub">${when(dddateiso, ddtime)}</span>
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

export const homeEventsTemplate = {
  row: ({ ebrief, erep, edateiso, etime, etype, enumber, elocation, edetails }: Event) => html`
    <div>
      <b>${translate(ebrief)}</b>
      <span class="sub">${erep} - ${when(edateiso, etime)}${etype === 'Removals' ? ` - ${enumber}` : ''}</span>
      ${elocation ? html`<span class="sub">${elocation}</span>` : nothing}
      <span class="homeText">${edetails}</span>
    </div>`,
  actions: (event: Event) => eventButton(event),
};
