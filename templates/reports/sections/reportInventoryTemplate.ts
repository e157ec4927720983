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
import { formatReportQuantity, type ReportColumn, reportTable } from './reportTable';

type OptionalColumns = (ReportColumn<ListedLine> | false)[];

const isFineArtSummary = ({ settings }: Report) => hasReportName(settings, 'JobSummary FA');

/** The title of the column with the volume. It is the unit of weight if the user prefers weights. */
const volumeTitle = (): string => preferredWeightUnit() ?? (getSetting('UserVolume').value === 'Feet' ? 'CuFt' : 'M3');

function calcDisplayValue(line: ListedLine, title: string): string {
  const isVolume = title === 'M3' || title === 'CuFt';
  const value = isVolume ? measures.calcVolume(line.rccubetot, true) : measures.userMeasure(line, 'remcostTotal');
  return strings.num((Number(value) || 0).toFixed(2));
}

/** The insured value of an item: the total that the crew has entered, or else the value that the office has stored. */
function insuredValue({ rcinstotal: totalValue, rcinsvalue: officeValue }: ListedLine): string {
  const value = Number(totalValue) ? totalValue : officeValue;
  return value && strings.num(value);
}

/** Marks an item as "Missing" or "Not Delivered", so that a customer doesn't sign that they have received it. */
const problemMark = ({ letter, name }: (typeof problemTypes)[number]) =>
  html` <b class="reportMark mark${letter}">${translate(name)}</b>`;

const smallNote = (text?: string | false) => (text ? html`<span class="reportNote">${text}</span>` : nothing);

const extraField = ({ label, value }: { label: string; value: string }) =>
  html`<div class="reportExtra"><b>${translate(label)}:</b> <span>${translate(value)}</span></div>`;

/**
 * The column with the description of an item, its problems, and the extra fields that the office wants below. For works
 * of art, it also names the maker, the finish or the client's reference.
 */
function descriptionColumn({ extras }: InventoryListing, report: Report): ReportColumn<ListedLine> {
  const isFineArt = isFineArtCompany();
  const isSummary = isFineArtSummary(report);
  const cell = (line: ListedLine) => {
    const text = translate(line.rcdesc) + (line.rcvoiddesc && `: ${line.rcvoiddesc}`);
    const unknownMark = line.rcdesc === 'Unknown Item' ? html`<b class="reportMark markM">(!)</b> ` : nothing;
    const description = html`${unknownMark}${text}${problemsOfItem(line).map(problemMark)}`;
    if (!extras.length && !isSummary && !isFineArt) return description;
    const notes = [
      (isFineArt || isSummary) && line.rcitemmake,
      isFineArt && line.rcitemfinish,
      isSummary && line.rcclientref,
    ];
    const extraFields = extraInventoryInfoGenerator(line, extras).map(extraField);
    return html`${description}${notes.map(smallNote)}<div id="extra${line.tableID}">${extraFields}</div>`;
  };
  return { title: 'Item Description', className: 'itemDescription', cell };
}

/**
 * The columns of a listing without checks: room or destination, quantity, volume and value, as far as the parameters of
 * the report ask for them. In the column "Client", the customer writes their own value.
 */
function valueColumns({ isActual, isFineArt }: InventoryListing, { settings }: Report): OptionalColumns {
  // The groups already show either the rooms or the destinations, so the column shows the other one.
  const showsRoom = settings.group === 'Destination' || (settings.group !== 'Room' && isActual);
  const unit = volumeTitle();
  return [
    !isFineArt && {
      title: showsRoom ? 'Room' : 'Dest',
      className: 'place',
      cell: ({ rcroom, rcto }) => translate(showsRoom ? rcroom : rcto.replace('Freight', '')),
    },
    !isFineArt &&
      settings.estact !== 'A' && {
        title: 'Qty',
        className: 'figure narrow',
        cell: ({ rcest }) => formatReportQuantity(rcest),
      },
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

/** The column with the results of one check, as letters such as "Y" (found) and "M" (missing). */
const checkColumn = (check: number, { entryResults }: InventoryListing): ReportColumn<ListedLine> => ({
  title: check,
  className: 'checks',
  cell: (line) => checkResults(line, check, entryResults.get(line.riid)).map(checkResultLetter),
});

/**
 * The heading of a group of items. A group without a name has no heading if it is the first one. Otherwise it has an
 * empty heading, which separates it from the group above.
 */
function groupHeading(name: string, index: number, isContainer: boolean): string | undefined {
  if (isContainer) return `${translate('Pkg')}: ${name || translate('None')}`;
  if (name && name !== 'None') return translate(name);
  return index ? '' : undefined;
}

/** The table with the inventory of a job. It shows the results of the checks, or else quantity, volume and value. */
export function reportInventoryTemplate(listing: InventoryListing, report: Report) {
  const { groups, isActual, checkNumbers, artworkCount, containerCount } = listing;
  const allLines = groups.flatMap(([, lines]) => lines);
  const labelOf = createLabelLookup(allLines);
  // A barcode or a reference needs a wider column than a number.
  const hasLongLabels = allLines.some((line) => labelOf(line) !== line.rcno);
  const columns: OptionalColumns = [
    isActual && { title: 'No.', className: hasLongLabels ? 'place' : 'itemNumber', cell: labelOf },
    descriptionColumn(listing, report),
    ...(checkNumbers?.map((check) => checkColumn(check, listing)) ?? valueColumns(listing, report)),
  ];
  const isContainer = isActual && report.listOrders.isGroupedByContainer;
  const showsCounts = isFineArtSummary(report) && groups.length > 0;
  return html`
    ${reportFields([showsCounts && ['Pieces', artworkCount], showsCounts && ['Pack', containerCount]])}
    ${reportTable(
      columns,
      groups.map(([name, rows], index) => ({ heading: groupHeading(name, index, isContainer), rows })),
      { rowClass: ({ rcvoiddesc }) => rcvoiddesc && 'reportVoided' },
    )}`;
}
