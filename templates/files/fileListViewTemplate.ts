import { html } from 'lit';
import { picture } from '#core/media/stored/picture';
import { attempt } from '#core/view/dialogs/attempt';
import { filesForm } from '#forms/files/filesForm';
import type { FileSummary } from '#records/files/file';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

export function slide(file: FileSummary, index: number, pictureCount: number) {
  const { fidesc: description, fitype: type, rpidnumber: jobNumber, firef: reference, fidateiso: date } = file;
  return html`
    <button type="button" class="fileSlide" @click=${() => attempt('Photo', () => filesForm.open(file))}>
      <span class="mediaStage" aria-hidden="true">${picture(file)}</span>
      <b>${translate(description)}</b>
      <small>${translate(type)}: ${joinWithDashes(jobNumber, reference, dates.display(date))}</small>
      <small>${index + 1} / ${pictureCount}</small>
    </button>`;
}
