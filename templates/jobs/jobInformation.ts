/*
 * Turns a job into labelled values for its summary. `createGroups` computes the values under group
 * names, and the key lists below decide which groups appear in which column and in what order.
 * `jobInformation` drops the groups that the settings hide, then adds the name, the numbers and
 * the free lines of `rsparer`, which no setting here can hide. Everything ends up in
 * `labelledValues`, as one list or, on a large device, as two columns between full-width blocks.
 */
import { html, type TemplateResult } from 'lit';
import { isHiddenInSummary } from '#core/summary/summarySettings';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import type { Job } from '#database/rows';
import type { Pieces } from '#records/jobs/fineArt';
import { clientName, staffName } from '#records/jobs/jobValues';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

/**
 * Zero, blank and non-numeric text all become an empty string, so "0" gives no value at all, while
 * "2.5" becomes "2.50".
 */
const toTwoDecimals = (text: string): string => (Number(text) ? Number(text).toFixed(2) : '');
/**
 * The first call is only a test: an empty result is returned as it is and never reaches
 * `strings.num`. Volumes take the same route once `calcVolume` has converted them.
 */
const formatNumber = (text: string): string => toTwoDecimals(text) && strings.num(toTwoDecimals(text));
const formatVolume = (text: string): string => formatNumber(measures.calcVolume(text, true));

/** `pieces` are only given for a fine art job. */
const itemCounts = ({ rixpackages: itemCount }: Job, pieces?: Pieces): LabelledValue[] =>
  pieces
    ? [
        ['Pieces', pieces.artworkCount],
        ['Pack', pieces.containerCount],
      ]
    : [['Items', Number(itemCount) !== 0 && itemCount]];

/** The settings of the office can hide whole groups. */
const createGroups = (job: Job, pieces?: Pieces) =>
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
    Volume: [[`Volume (${volumeUnit()})`, formatVolume(job.rmeters)]],
    Weight: [
      ['Weight (Lbs)', formatNumber(job.rlbs)],
      ['Weight (Kgs)', formatNumber(job.rkgs)],
    ],
    Size: [['Size', translate(job.rsize)]],
    Items: itemCounts(job, pieces),
    'Pack Type': [['Pack Type', translate(job.rpacktype)]],
    'Load Type': [['Load Type', translate(job.rloadtype)]],
    'Dest Type': [['Dest Type', translate(job.rixtype)]],
    Method: [['Method', job.rmethod]],
    Insurance: [['Insured By', translate(job.rinsby)]],
  }) satisfies Record<string, LabelledValue[]>;

/**
 * Because `createGroups` uses `satisfies` and not a type annotation, its literal keys survive and
 * this is a union of the group names. A misspelt or removed group in the lists below therefore
 * fails to compile.
 */
type GroupKey = keyof ReturnType<typeof createGroups>;

const staff: GroupKey[] = ['Survey', 'Move Manager'];
const customer: GroupKey[] = ['Language', 'Confidential', 'Partner'];
const jobType: GroupKey[] = ['Branch', 'Status', 'Type'];
const size: GroupKey[] = ['Volume', 'Weight', 'Size', 'Items'];
const transport: GroupKey[] = ['Pack Type', 'Load Type', 'Dest Type', 'Method'];

/**
 * The order here is the order on the page. A new group in `createGroups` stays invisible until
 * it's added here and to one of the two columns below.
 */
const singleColumn: GroupKey[] = [
  ...staff,
  ...customer,
  'Referral',
  ...jobType,
  'Service',
  ...size,
  ...transport,
  'Insurance',
];
const leftColumn: GroupKey[] = ['Order', ...jobType, ...size, ...customer];
const rightColumn: GroupKey[] = [...staff, 'Referral', ...transport, 'Service', 'Insurance'];

/**
 * "Booking Ref: 12" becomes the label "Bkg Ref" with the value "12". The replacement runs over the
 * whole text, so it shortens values as well as labels. A line without a colon is all label, and
 * its value is undefined.
 */
const parseExtraValues = (text: string): LabelledValue[] =>
  text
    .replaceAll('Booking', 'Bkg')
    .split('\n')
    .map((line) => line.split(':'))
    .map(([label = '', value]) => [label, value?.trim()]);

export function jobInformation(job: Job, pieces?: Pieces): TemplateResult {
  const { rnumber: jobNumber, rfile: fileNumber, rsparer: extraLines } = job;
  const groups = createGroups(job, pieces);
  // The group key is also the name that the settings are asked about, so renaming a key in
  // `createGroups` changes which setting hides it.
  const visibleValues = (keys: GroupKey[]): LabelledValue[] =>
    keys.flatMap((key): LabelledValue[] => (isHiddenInSummary(key) ? [] : groups[key]));
  const name: LabelledValue = ['Name', clientName(job)];
  const numbers: LabelledValue[] = [
    ['Number', jobNumber],
    ['File', fileNumber],
  ];
  const extraValues = parseExtraValues(extraLines);
  // Any size other than "large" gets the single list.
  if (current.deviceSize !== 'large')
    return labelledValues([name, ...numbers, ...visibleValues(singleColumn), ...extraValues]);
  return html`
    <div class="jobAcross">${labelledValues([name])}</div>
    <div class="jobColumns">${labelledValues([...numbers, ...visibleValues(leftColumn)])}${labelledValues(visibleValues(rightColumn))}</div>
    <div class="jobAcross">${labelledValues(extraValues)}</div>`;
}
