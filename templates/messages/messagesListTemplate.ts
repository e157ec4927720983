/*
 * Draws a message in a folder, with its subject, its time, the other party and the start of its
 * text. A text message has no separate subject line here, so its whole message takes that place
 * and the preview is left out.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Chat } from '#database/rows';
import { listed } from '#forms/messages/folders';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { shorten } from '#values/text/shorten';
import { isKey } from '#values/varcheck';

/**
 * SMS is handled first, whatever the folder. Otherwise the recipient is shown outside the inbox
 * and for the user's own messages, and the sender for the rest. Names are preferred to the bare
 * codes.
 */
function party({ chtype, chmobile, chfrom, chfromname, chto, chtoname }: Chat): string {
  if (chtype === 'SMS') return chmobile || chfrom;
  if (listed.folder !== 'inbox' || chfrom === current.user.ccode) return chtoname || chto;
  return chfromname || chfrom;
}

export const look = ({ chread }: Chat): string => (chread === 'Y' ? 'messageRow' : 'messageRow messageUnread');

export function row(letter: Chat): TemplateResult {
  const { chtype, chread, chsubject, chmessage, chnumber, chdateiso, chtime } = letter;
  return html`
    <div>
      <b>${chtype === 'SMS' ? chmessage : chsubject}</b>
      <span class="sub">${dates.display(chdateiso)} ${measures.clock(chtime)} - ${party(letter)}</span>
      ${isKey(chnumber) ? html`<span class="sub">${chnumber}</span>` : nothing}
      ${chtype === 'SMS' ? nothing : html`<p class="messageStart">${shorten(chmessage, chread === 'N' ? 90 : 96)}</p>`}
    </div>
    ${icon('next')}`;
}
