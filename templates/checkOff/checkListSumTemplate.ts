import '#styles/work/checkSummary.css';
import { html, nothing } from 'lit';
import { checkOffSettings, getCheckIndex } from '#forms/checkOff/state/screen';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

/** Only a large screen has room for the column with the missing items. */
const isLargeScreen = () => current.deviceSize === 'large';

/** The captions above the summary of the checks. */
export const header = () => html`
  <div class="checkSum captions">
    <span class="checkName">${translate('Checks')}</span>
    <span class="checkFacts">
      ${checkOffSettings.hasLocations() ? html`<span>${translate('Location')}</span>` : nothing}
      <span>${translate('By')}</span><span>${translate('When')}</span>
    </span>
    <span class="checkFigures">
      ${isLargeScreen() ? html`<span class="checkMissing">${translate('Missing')}</span>` : nothing}
      <span>${translate('Checked')}</span><span>${translate('Total')}</span>
    </span>
  </div>`;

/**
 * A row of the summary: how many items a check such as "Loading" has found, who has checked, where and when. On a large
 * screen these are columns. On a phone, the style sheet puts person, location and date below the name.
 */
export const row = (check: CheckSummary) => html`
  <div class="checkSum ${check.checkIndex === getCheckIndex() ? 'checkTapped' : ''}">
    <span class="checkName">${check.checkIndex}. ${translate(check.checkType)}</span>
    <span class="checkFacts">
      ${checkOffSettings.hasLocations() ? html`<span>${translate(check.checkLocation)}</span>` : nothing}
      <span>${check.checkBy}</span> <span>${dates.display(check.checkDateISO)}</span>
    </span>
    <span class="checkFigures">
      ${isLargeScreen() ? html`<span class="checkMissing">${check.checkMissing}</span>` : nothing}
      <span>${check.checkYes}</span> <span class="checkOf">${translate('of')}</span> <span>${check.checkTotal}</span>
    </span>
    <span class="checkBar" style="--done-part: ${check.checkYes / (check.checkTotal || 1)}"></span>
  </div>`;
