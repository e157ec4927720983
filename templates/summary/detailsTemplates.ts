import { html } from 'lit';
import type { ActualLine, EstimatedLine, ResourceLine } from '#core/summary/sections';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Custinvd, Diary } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { getBuffer, getSetting, isSettingOn } from '#session/codes';
import { inventoryTotalUnit, measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { mediumAndSize, orNone } from '#templates/warehouse/objectTemplate';
import { joinWithDashes } from '#values/text/strings';
import { boldIfToday, captions, shortDate, summaryLine, title } from './cells';

/** The charges of a job. A charge without a price yet is shown as such. */
export const detailsChargeTemplate: RowTemplate<Custinvd> = {
  header: () => html`${title('Charges')}${captions(translate('Description'), ['Value'], 'summaryWide')}`,
  row: ({ ciddesc, cidvalue }) =>
    summaryLine(translateOfficeText(ciddesc), [strings.num(cidvalue || PRICE_PENDING)], 'summaryWide'),
};

/** The diary entries of a job, with today's entries in bold. */
export const detailsDiaryTemplate: RowTemplate<Diary> = {
  header: () =>
    html`${title('Tasks')}${captions(translate('Description'), ['Date', 'Start Time', 'OnSite Time'], 'summaryTimes')}`,
  row({ dddesc, dddateiso, ddtime, ddonsite }) {
    const times = [shortDate(dddateiso), measures.convertTime(ddtime), measures.convertTime(ddonsite)];
    return summaryLine(
      translate(dddesc),
      times.map((text) => boldIfToday(dddateiso, text)),
      'summaryTimes',
    );
  },
};

/** Name, type and number of workers, for example "Jo (Packer) x 2". The office decides which of them are shown. */
function labourText({ rcno, rcdesc, rcqty }: ResourceLine): string {
  const type = isSettingOn('ShowLabourType') && rcdesc && rcdesc !== rcno && `(${rcdesc})`;
  const quantity = getSetting('ShowLabourQuantityInSummary').check('Yes') && !!Number(rcqty) && `x ${rcqty}`;
  return strings.arrayToString(' ', [rcno, type, quantity]);
}

/** The workers, vehicles and materials of a job. For materials, the group is named "1". */
export const detailsResourcesTemplate: RowTemplate<ResourceLine> = {
  header(type) {
    if (type === '1') return summaryLine(title('Materials'), ['', translate('Est'), translate('Ex')]);
    return title(type === 'Vehicle' ? 'Vehicles' : type);
  },
  row(resource) {
    const { rctype, rcno, rcdesc, rcest, rcextra, driver } = resource;
    const day = boldIfToday(resource.rcdateiso, shortDate(resource.rcdateiso));
    if (rctype === 'Labour') return summaryLine(labourText(resource), [day]);
    if (rctype === 'Vehicle') return summaryLine(html`${rcno} ${driver && html`<small>${driver}</small>`}`, [day]);
    return summaryLine(translate(rcdesc), [day, strings.num(rcest), strings.num(rcextra)]);
  },
};

/**
 * The estimated items of a job, grouped by room. An item without a volume is highlighted, because it is missing in the
 * total.
 */
export const detailsInventoryEstTemplate: RowTemplate<EstimatedLine> = {
  header(room) {
    const unit = inventoryTotalUnit();
    const measureCaption = unit === 'Lbs' || unit === 'Kgs' ? unit : `Volume (${unit})`;
    return summaryLine(
      translate(room),
      [translate('Dest'), translate('Qty'), translate(measureCaption)],
      'summaryGoods',
    );
  },
  row(item) {
    const total = strings.num(measures.userMeasure(item, 'remcostTotal'));
    const highlightedTotal = Number(item.rccubetot) ? total : html`<strong class="summaryLacking">${total}</strong>`;
    return summaryLine(
      translate(item.rcdesc),
      [translate(item.rcto.replace('Freight', '')), item.rcest, highlightedTotal],
      'summaryGoods',
    );
  },
};

const itemNumberOf = ({ rctype, rcbarcode, rcno }: ActualLine): string => (rctype === 'Object' ? rcbarcode : rcno);

const numberAndText = (number: string, text: string) =>
  html`<span class="summaryNumbered"><span>${number}</span><span>${text}</span></span>`;

/** The details of a work of art. What is missing in the line of the job comes from the object in the warehouse. */
function objectDetails(item: ActualLine) {
  const { record } = getBuffer('Object', item.rcbarcode);
  const object = record.ccode === item.inid ? { ...record, ...item } : item;
  const identity = joinWithDashes(
    itemNumberOf(item),
    orNone(item.rcpackshortcut, 'No Packing'),
    orNone(item.rcitemmake),
    item.rcdesc,
  );
  return html`<div>${identity}<br><small>${joinWithDashes(mediumAndSize(object, 'No Medium'), `BCN ${orNone(item.rclot)}`)}</small></div>`;
}

const shouldShowDetails = (): boolean => isSettingOn('ExtraObjectInfoSettings');

/** The actual items of a job, grouped by destination. */
function detailsInventoryActTemplate(isFineArt: boolean): RowTemplate<ActualLine> {
  const roomColumn = (name: string) => (isFineArt || shouldShowDetails() ? [] : [translate(name)]);
  return {
    header: (destination) =>
      summaryLine(numberAndText('#', translate(destination || 'Unknown')), roomColumn('Room'), 'summaryWide'),
    row: (item) =>
      shouldShowDetails()
        ? objectDetails(item)
        : summaryLine(
            numberAndText(itemNumberOf(item), translate(item.rcdesc)),
            roomColumn(item.rcroom),
            'summaryWide',
          ),
  };
}

export const householdInventoryTemplate = detailsInventoryActTemplate(false);
/** Works of art have no rooms. */
export const fineArtInventoryTemplate = detailsInventoryActTemplate(true);
