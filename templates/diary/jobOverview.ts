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

/** With the office's word for hiding it, and where it stands on a large screen: left, right or beneath. */
type Line = [label: string, value: string, hideKey: string, place: 'left' | 'right' | 'beneath'];

const figure = (value: string): string => strings.num(Number(value) || 0);

const volume = (stored: string): string => figure(Number(measures.calcVolume(stored, true)).toFixed(2));

const linesOf = (job: Removal): Line[] => [
  ['Branch', job.rbrch, 'Branch', 'left'],
  ['Status', job.rstatus, 'Status', 'left'],
  ['Type', job.rtype, 'Type', 'left'],
  [`Volume (${volumeUnit()})`, volume(job.rmeters), 'Volume', 'right'],
  ['Weight (lbs)', figure(job.rlbs), 'Weight', 'right'],
  ['Weight (kgs)', figure(job.rkgs), 'Weight', 'right'],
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

export function jobOverview(job: Removal) {
  const shown = linesOf(job).filter(([, , hideKey]) => !isHiddenInSummary(hideKey));
  const column = (wanted?: Line[3]) =>
    labelledValues(
      shown.flatMap(([label, value, , place]): LabelledValue[] =>
        !wanted || place === wanted ? [[label, value]] : [],
      ),
    );
  if (current.deviceSize !== 'large') return column();
  return html`<div class="columns diaryFacts">${column('left')}${column('right')}${column('beneath')}</div>`;
}
