import '#styles/work/checkSummary.css';
import { html, nothing } from 'lit';
import { checkOffSettings, getCheckIndex } from '#forms/checkOff/state/screen';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

/** Only a large screen has room for the column with the missing items. */
const isLargeScreen = () => current.deviceSize === 'large';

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

export const row = (check: CheckSummary) => {
  const { checkIndex: checkNumber, checkType: name, checkTotal: itemCount } = check;
  const { checkYes: foundCount, checkMissing: missingCount } = check;
  const { checkBy: person, checkDateISO: date, checkLocation: location } = check;
  const isSelected = checkNumber === getCheckIndex();
  return html`
    <div class="checkSum ${isSelected ? 'checkTapped' : ''}">
      <span class="checkName">${checkNumber}. ${translate(name)}</span>
      <span class="checkFacts">
        ${checkOffSettings.hasLocations() ? html`<span>${translate(location)}</span>` : nothing}
        <span>${person}</span> <span>${dates.display(date)}</span>
      </span>
      <span class="checkFigures">
        ${isLargeScreen() ? html`<span class="checkMissing">${missingCount}</span>` : nothing}
        <span>${foundCount}</span> <span class="checkOf">${translate('of')}</span> <span>${itemCount}</span>
      </span>
      <span class="checkBar" style="--done-part: ${foundCount / (itemCount || 1)}"></span>
    </div>`;
};
