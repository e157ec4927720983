/*
 * Draws the files that can be attached to a message, with a tick for the chosen ones. The choice
 * lives in the caller's `chosen` marks, keyed by `tableID`, and is only read here. Empty details
 * are dropped before joining.
 */
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Template } from '#core/view/lists/listRow';
import type { Marks } from '#core/view/lists/marks';
import type { FileLabel } from '#records/files/file';

export const attachmentFileListTemplate = (chosen: Marks<number>): Template<FileLabel> => ({
  look: ({ tableID }) => (chosen.has(tableID) ? 'selected' : ''),
  row: ({ tableID, fidesc, fitype, rpidnumber, firef, fifilename }) => html`
    ${icon(chosen.has(tableID) ? 'ticked' : 'unticked')}
    <div>
      <b>${fidesc}</b>
      <span class="sub">${[fitype, rpidnumber, firef].filter(Boolean).join(' · ')}</span>
      <span class="sub">${fifilename}</span>
    </div>`,
});
