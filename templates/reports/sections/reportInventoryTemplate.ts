import { html, nothing } from 'lit';
import type { Report } from '#forms/reports/build/section';
import { hasReportName } from '#forms/reports/build/settings';
import { checkResults } from '#forms/reports/sections/inventory/checkResults';
import {
  extraInventoryInfoGenerator,
  type InventoryListing,
  type ListedLine,
} from '#forms/reports/sections/inventory/listedLine';
import { problemsOfItem, type problemTypes } from '#records/items/checks/problemTypes';
import { createLabelLookup } from '#records/items/labels';
import { isFineArtCompany } from '#records/jobs/fineArt';
import { getSetting } from '#session/codes';
import { measures, preferredWeightUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { reportFields } from '../reportFields';
import { checkResultLetter } from './reportChecksTemplate';
import { quantity, type ReportColumn, reportTable } from './reportTable';

type Columns = (ReportColumn<ListedLine> | false)[];

const isFineArtSummary = ({ settings }: Report) => hasReportName(settings, 'JobSummary FA');

const volumeTitle = (): string => preferredWeightUnit() ?? (getSetting('UserVolume').value === 'Feet' ? 'CuFt' : 'M3');

function calcDisplayValue(line: ListedLine, title: string): string {
  const isVolume = title === 'M3' || title === 'CuFt';
  const figure = isVolume ? measures.calcVolume(line.rccubetot, true) : measures.userMeasure(line, 'remcostTotal');
  return strings.num((Number(figure) || 0).toFixed(2));
}

/** What the crew enters is the line's total; the office may know another value. */
function insuredValue({ rcinstotal, rcinsvalue }: ListedLine): string {
  const value = Number(rcinstotal) ? rcinstotal : rcinsvalue;
  return value && strings.num(value);
}

/** Who signs must not have received what wasn't there. */
const trouble = ({ letter, name }: (typeof problemTypes)[number]) =>
  html` <b class="reportMark mark${letter}">${translate(name)}</b>`;

const note = (text?: string | false) => (text ? html`<span class="reportNote">${text}</span>` : nothing);

const extra = ({ label, value }: { label: string; value: string }) =>
  html`<div class="reportExtra"><b>${translate(label)}:</b> <span>${translate(value)}</span></div>`;

function description({ extras: fields }: InventoryListing, report: Report): ReportColumn<ListedLine> {
  const [isSummary, isCompany] = [isFineArtSummary(report), isFineArtCompany()];
  const cell = (line: ListedLine) => {
    const text = translate(line.rcdesc) + (line.rcvoiddesc && `: ${line.rcvoiddesc}`);
    const unknown = line.rcdesc === 'Unknown Item' ? html`<b class="reportMark markM">(!)</b> ` : nothing;
    const name = html`${unknown}${text}${problemsOfItem(line).map(trouble)}`;
    if (!fields.length && !isSummary && !isCompany) return name;
    const notes = [
      (isCompany || isSummary) && line.rcitemmake,
      isCompany && line.rcitemfinish,
      isSummary && line.rcclientref,
    ];
    return html`${name}${notes.map(note)}<div id="extra${line.tableID}">${extraInventoryInfoGenerator(line, fields).map(extra)}</div>`;
  };
  return { title: 'Item Description', className: 'itemDescription', cell };
}

function figureColumns({ isActual, isFineArt }: InventoryListing, { settings }: Report): Columns {
  const showsRoom = settings.group === 'Destination' || (settings.group !== 'Room' && isActual);
  const unit = volumeTitle();
  return [
    !isFineArt && {
      title: showsRoom ? 'Room' : 'Dest',
      className: 'place',
      cell: ({ rcroom, rcto }) => translate(showsRoom ? rcroom : rcto.replace('Freight', '')),
    },
    !isFineArt &&
      settings.estact !== 'A' && { title: 'Qty', className: 'figure narrow', cell: ({ rcest }) => quantity(rcest) },
    isFineArt && { title: 'C.Ref', className: 'place', cell: ({ rcclientref }) => rcclientref },
    settings.showvolume === 'Yes' && { title: unit, className: 'figure', cell: (line) => calcDisplayValue(line, unit) },
    settings.showvalue === 'Yes' && {
      title: 'Value',
      className: 'figure money',
      cell: insuredValue,
    },
    settings.showvalue === 'Yes' && { title: 'Client', className: 'figure money', cell: () => '_________' },
  ];
}

const checkColumn = (check: number, { entryResults }: InventoryListing): ReportColumn<ListedLine> => ({
  title: check,
  className: 'checks',
  cell: (line) => checkResults(line, check, entryResults.get(line.riid)).map(checkResultLetter),
});

/** Lines that name no group need no heading while they stand first; further down, a bare band sets them apart. */
function heading(name: string, place: number, isPackage: boolean): string | undefined {
  if (isPackage) return `${translate('Pkg')}: ${name || translate('None')}`;
  if (name && name !== 'None') return translate(name);
  return place ? '' : undefined;
}

export function reportInventoryTemplate(listing: InventoryListing, report: Report) {
  const { groups, isActual, checks, pieces, packs } = listing;
  // A reference or a barcode is longer than a number.
  const listed = groups.flatMap(([, lines]) => lines);
  const labelIn = createLabelLookup(listed);
  const isLong = listed.some((line) => labelIn(line) !== line.rcno);
  const columns: Columns = [
    isActual && { title: 'No.', className: isLong ? 'place' : 'itemNumber', cell: labelIn },
    description(listing, report),
    ...(checks?.map((check) => checkColumn(check, listing)) ?? figureColumns(listing, report)),
  ];
  const isPackage = isActual && report.arrangement.isByContainer;
  const counts = isFineArtSummary(report) && groups.length > 0;
  return html`
    ${reportFields([counts && ['Pieces', pieces], counts && ['Pack', packs]])}
    ${reportTable(
      columns,
      groups.map(([name, rows], place) => ({ heading: heading(name, place, isPackage), rows })),
      { rowClass: ({ rcvoiddesc }) => rcvoiddesc && 'reportVoided' },
    )}`;
}
