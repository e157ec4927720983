import { html } from 'lit';
import { isHiddenInSummary } from '#core/summary/summarySettings';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import type { Removal } from '#database/rows';
import { staffName } from '#records/jobs/jobValues';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

/** A value of the job. The office can hide it by the `hideKey`. `position` is its place on a large screen. */
type OverviewValue = [label: string, value: string, hideKey: string, position: 'left' | 'right' | 'beneath'];

const formatNumber = (value: string): string => strings.num(Number(value) || 0);

const formatVolume = (volume: string): string => formatNumber(Number(measures.calcVolume(volume, true)).toFixed(2));

/** Returns the values of a job that the overview can show, with their labels. */
const getOverviewValues = (job: Removal): OverviewValue[] => [
  ['Branch', job.rbrch, 'Branch', 'left'],
  ['Status', job.rstatus, 'Status', 'left'],
  ['Type', job.rtype, 'Type', 'left'],
  [`Volume (${volumeUnit()})`, formatVolume(job.rmeters), 'Volume', 'right'],
  ['Weight (lbs)', formatNumber(job.rlbs), 'Weight', 'right'],
  ['Weight (kgs)', formatNumber(job.rkgs), 'Weight', 'right'],
  ['Confidential', translate(job.rconfidential), 'Confidential', 'left'],
  ['Collection', job.rbillcollection, 'Bill Collection', 'left'],
  ['Survey Date', dates.display(job.rsminspectioniso), 'Survey', 'left'],
  ['Surveyor', staffName(job.rsalesrep), 'Survey', 'beneath'],
  ['Move Mgr', staffName(job.rmanager), 'Move Manager', 'beneath'],
  ['Pack Type', translate(job.rpacktype), 'Pack Type', 'right'],
  ['Load Type', translate(job.rloadtype), 'Load Type', 'right'],
  ['Dest Type', translate(job.rixtype), 'Dest Type', 'right'],
  ['Method', job.rmethod, 'Method', 'right'],
  ['Service', translate(job.rservice), 'Service', 'right'],
  ['File', job.rfile, 'File', 'left'],
  ['Order', job.rorder, 'Order', 'left'],
  ['Insured By', job.rcar, 'Insurance', 'right'],
  ['Language', translate(job.rlanguage), 'Language', 'right'],
];

/** The most important values of a job. On a large screen, they are in several columns, otherwise in a single one. */
export function jobOverview(job: Removal) {
  const visibleValues = getOverviewValues(job).filter(([, , hideKey]) => !isHiddenInSummary(hideKey));
  const column = (columnPosition?: OverviewValue[3]) =>
    labelledValues(
      visibleValues.flatMap(([label, value, , position]): LabelledValue[] =>
        !columnPosition || position === columnPosition ? [[label, value]] : [],
      ),
    );
  if (current.deviceSize !== 'large') return column();
  return html`<div class="columns diaryFacts">${column('left')}${column('right')}${column('beneath')}</div>`;
}
