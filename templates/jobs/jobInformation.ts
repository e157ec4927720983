import { html, type TemplateResult } from 'lit';
import { isHiddenInSummary } from '#core/summary/summarySettings';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import type { Removal } from '#database/rows';
import type { Pieces } from '#records/jobs/fineArt';
import { clientName, staffName } from '#records/jobs/jobValues';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const twoDecimals = (text: string): string => (Number(text) ? Number(text).toFixed(2) : '');
const weight = (text: string): string => twoDecimals(text) && strings.num(twoDecimals(text));
const volume = (text: string): string => weight(measures.calcVolume(text, true));

const items = ({ rixpackages }: Removal, counts?: Pieces): LabelledValue[] =>
  counts
    ? [
        ['Pieces', counts.pieces],
        ['Pack', counts.packs],
      ]
    : [['Items', Number(rixpackages) !== 0 && rixpackages]];

/** By the key under which the office hides them. */
const groupsOf = (job: Removal, counts?: Pieces) =>
  ({
    Survey: [
      ['Surveyor', staffName(job.rsalesrep)],
      ['Survey Date', dates.display(job.rsminspectioniso)],
      ['Survey Time', measures.convertTime(job.rsmtime)],
    ],
    'Move Manager': [['Move Mgr', staffName(job.rmanager)]],
    Language: [['Language', translate(job.rlanguage)]],
    Confidential: [['Confidential', translate(job.rconfidential)]],
    Partner: [['Partner', job.rpartner]],
    Referral: [
      ['Referral', translate(job.rreferral)],
      ['Comments', job.rrefercomments],
    ],
    Order: [['Order', job.rorder]],
    Branch: [['Branch', job.rbrch]],
    Status: [['Status', job.rstatus]],
    Type: [['Type', job.rtype]],
    Service: [['Service', translate(job.rservice)]],
    Volume: [[`Volume (${volumeUnit()})`, volume(job.rmeters)]],
    Weight: [
      ['Weight (Lbs)', weight(job.rlbs)],
      ['Weight (Kgs)', weight(job.rkgs)],
    ],
    Size: [['Size', translate(job.rsize)]],
    Items: items(job, counts),
    'Pack Type': [['Pack Type', translate(job.rpacktype)]],
    'Load Type': [['Load Type', translate(job.rloadtype)]],
    'Dest Type': [['Dest Type', translate(job.rixtype)]],
    Method: [['Method', job.rmethod]],
    Insurance: [['Insured By', translate(job.rinsby)]],
  }) satisfies Record<string, LabelledValue[]>;

type Key = keyof ReturnType<typeof groupsOf>;

const people: Key[] = ['Survey', 'Move Manager'];
const customer: Key[] = ['Language', 'Confidential', 'Partner'];
const kind: Key[] = ['Branch', 'Status', 'Type'];
const size: Key[] = ['Volume', 'Weight', 'Size', 'Items'];
const transport: Key[] = ['Pack Type', 'Load Type', 'Dest Type', 'Method'];

const oneColumn: Key[] = [...people, ...customer, 'Referral', ...kind, 'Service', ...size, ...transport, 'Insurance'];
const left: Key[] = ['Order', ...kind, ...size, ...customer];
const right: Key[] = [...people, 'Referral', ...transport, 'Service', 'Insurance'];

/** The office's own lines, each "label:value". */
const extraFacts = (text: string): LabelledValue[] =>
  text
    .replaceAll('Booking', 'Bkg')
    .split('\n')
    .map((line) => line.split(':'))
    .map(([label = '', value]) => [label, value?.trim()]);

export function jobInformation(job: Removal, counts?: Pieces): TemplateResult {
  const groups = groupsOf(job, counts);
  const of = (keys: Key[]): LabelledValue[] =>
    keys.flatMap((key): LabelledValue[] => (isHiddenInSummary(key) ? [] : groups[key]));
  const name: LabelledValue = ['Name', clientName(job)];
  const numbers: LabelledValue[] = [
    ['Number', job.rnumber],
    ['File', job.rfile],
  ];
  const extras = extraFacts(job.rsparer);
  if (current.deviceSize !== 'large') return labelledValues([name, ...numbers, ...of(oneColumn), ...extras]);
  return html`
    <div class="jobAcross">${labelledValues([name])}</div>
    <div class="jobColumns">${labelledValues([...numbers, ...of(left)])}${labelledValues(of(right))}</div>
    <div class="jobAcross">${labelledValues(extras)}</div>`;
}
