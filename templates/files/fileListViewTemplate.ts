import { html } from 'lit';
import { picture } from '#core/media/stored/picture';
import { attempt } from '#core/view/dialogs/attempt';
import { filesForm } from '#forms/files/filesForm';
import type { FileSummary } from '#records/files/file';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** A picture with its description. The user swipes from one picture to the next. */
export const slide = (file: FileSummary, index: number, count: number) => html`
  <button type="button" class="fileSlide" @click=${() => attempt('Photo', () => filesForm.open(file))}>
    <span class="mediaStage" aria-hidden="true">${picture(file)}</span>
    <b>${translate(file.fidesc)}</b>
    <small>${translate(file.fitype)}: ${joinWithDashes(file.rpidnumber, file.firef, dates.display(file.fidateiso))}</small>
    <small>${index + 1} / ${count}</small>
  </button>`;
