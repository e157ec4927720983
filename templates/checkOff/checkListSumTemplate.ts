import '#styles/work/checkSummary.css';
import { html, nothing } from 'lit';
import { checkOffSettings, getCheckIndex } from '#forms/checkOff/state/screen';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

const hasRoom = () => current.deviceSize === 'large';

export const header = () => html`
  <div class="checkSum captions">
    <span class="checkName">${translate('Checks')}</span>
    <span class="checkFacts">
      ${checkOffSettings.hasLocations() ? html`<span>${translate('Location')}</span>` : nothing}
      <span>${translate('By')}</span><span>${translate('When')}</span>
    </span>
    <span class="checkFigures">
      ${hasRoom() ? html`<span class="checkMissing">${translate('Missing')}</span>` : nothing}
      <span>${translate('Checked')}</span><span>${translate('Total')}</span>
    </span>
  </div>`;

/** A table where there is room; else the figures beside the name, and who, when and where beneath it. */
export const row = (check: CheckSummary) => html`
  <div class="checkSum ${check.checkIndex === getCheckIndex() ? 'checkTapped' : ''}">
    <span class="checkName">${check.checkIndex}. ${translate(check.checkType)}</span>
    <span class="checkFacts">
      ${checkOffSettings.hasLocations() ? html`<span>${translate(check.checkLocation)}</span>` : nothing}
      <span>${check.checkBy}</span> <span>${dates.display(check.checkDateISO)}</span>
    </span>
    <span class="checkFigures">
      ${hasRoom() ? html`<span class="checkMissing">${check.checkMissing}</span>` : nothing}
      <span>${check.checkYes}</span> <span class="checkOf">${translate('of')}</span> <span>${check.checkTotal}</span>
    </span>
    <span class="checkBar" style="--done-part: ${check.checkYes / (check.checkTotal || 1)}"></span>
  </div>`;
