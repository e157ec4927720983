import { html, nothing } from 'lit';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const resultMeanings = {
  Y: 'Item checked off successfully',
  N: 'No Status Set',
  M: 'Item flagged as Missing',
  C: 'Item flagged as Not Collected',
  D: 'Item flagged as Not Delivered',
};

export const checkResultLetter = (letter: string) => html`<b class="reportMark mark${letter}">${letter}</b>`;

const legend = () => html`
  <div id="reportCheckListLegend" class="prevent-split">
    ${Object.entries(resultMeanings).map(([letter, text]) => html`<span>${checkResultLetter(letter)} ${translate(text)}</span>`)}
  </div>`;

const checksTable = (checks: readonly CheckSummary[]) =>
  reportTable<CheckSummary>(
    [
      {
        title: 'Checks',
        className: 'checkInfo',
        cell: ({ checkIndex: checkNumber, checkType: name }) => `${checkNumber}. ${translate(name)}`,
      },
      isSettingOn('InventoryCheckOffShowLocation') && {
        title: 'Location',
        cell: ({ checkLocation }) => translate(checkLocation),
      },
      { title: 'By', cell: ({ checkBy }) => checkBy },
      { title: 'When', className: 'day', cell: ({ checkDateISO }) => dates.display(checkDateISO) },
      current.deviceSize === 'large' && {
        title: 'Missing',
        className: 'figure checkCount',
        cell: ({ checkMissing: missingCount }) => missingCount,
      },
      { title: 'Checked', className: 'figure checkCount', cell: ({ checkYes: foundCount }) => foundCount },
      { title: 'Total', className: 'figure checkCount', cell: ({ checkTotal }) => checkTotal },
    ],
    [{ rows: checks }],
  );

/** The legend explains the letters that the inventory below may show. */
export const reportChecksTemplate = (checks: readonly CheckSummary[], hasLegend: boolean) =>
  html`${checksTable(checks)}${hasLegend ? legend() : nothing}`;
