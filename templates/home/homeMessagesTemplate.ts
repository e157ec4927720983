/*
 * Renders a chat message as a list row with a title, a line of facts and, unless it is an SMS, a
 * shortened body. The type "SMS" decides both the title and how the other party is named.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Chat } from '#database/rows';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { shorten } from '#values/text/shorten';
import { dashed } from '#values/text/strings';

function otherParty({ chtype, chmobile, chfrom, chfromname, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile;
  // A message sent by the current user names its recipient, any other its sender.
  return chfrom === current.user.ccode ? chtoname : chfromname;
}

export function row(message: Chat): TemplateResult {
  const { chtype, chsubject, chmessage, chread, chdateiso, chtime, chnumber } = message;
  const isText = chtype === 'SMS';
  const title = isText ? chmessage : chsubject;
  // The text "0" counts as no number and is blanked here.
  const about = chnumber === '0' ? '' : chnumber;
  const facts = [`${dates.display(chdateiso)} ${measures.clock(chtime)}`, otherParty(message), about];
  return html`
    <div>
      ${chread === 'Y' ? html`<span class="homeRead">${title}</span>` : html`<b>${title}</b>`}
      <span class="homeText">${dashed(...facts)}</span>
      ${isText ? nothing : html`<span class="sub">${shorten(chmessage, 50)}</span>`}
    </div>
    ${icon('next')}`;
}
