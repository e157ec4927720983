import { html } from 'lit';
import type { ActualLine, EstimatedLine, ResourceLine } from '#core/summary/sections';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Custinvd, Diary } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { getBuffer, getSetting, isSettingOn } from '#session/codes';
import { measures, measureUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { mediumAndSize, orNone } from '#templates/warehouse/objectTemplate';
import { joinWithDashes } from '#values/text/strings';
import { boldIfToday, captions, shortDate, summaryLine, title } from './cells';

export const detailsChargeTemplate: RowTemplate<Custinvd> = {
  header: () => html`${title('Charges')}${captions(translate('Description'), ['Value'], 'summaryWide')}`,
  row: ({ ciddesc, cidvalue }) =>
    summaryLine(translateOfficeText(ciddesc), [strings.num(cidvalue || PRICE_PENDING)], 'summaryWide'),
};

export const detailsDiaryTemplate: RowTemplate<Diary> = {
  header: () =>
    html`${title('Tasks')}${captions(translate('Description'), ['Date', 'Start Time', 'OnSite Time'], 'summaryTimes')}`,
  row({ dddesc, dddateiso, ddtime, ddonsite }) {
    const cells = [shortDate(dddateiso), measures.convertTime(ddtime), measures.convertTime(ddonsite)];
    return summaryLine(
      translate(dddesc),
      cells.map((text) => boldIfToday(dddateiso, text)),
      'summaryTimes',
    );
  },
};

function labour({ rcno, rcdesc, rcqty }: ResourceLine): string {
  const type = isSettingOn('ShowLabourType') && rcdesc && rcdesc !== rcno && `(${rcdesc})`;
  const quantity = getSetting('ShowLabourQuantityInSummary').check('Yes') && !!Number(rcqty) && `x ${rcqty}`;
  return strings.arrayToString(' ', [rcno, type, quantity]);
}

export const detailsResourcesTemplate: RowTemplate<ResourceLine> = {
  header(type) {
    if (type === '1') return summaryLine(title('Materials'), ['', translate('Est'), translate('Ex')]);
    return title(type === 'Vehicle' ? 'Vehicles' : type);
  },
  row(resource) {
    const { rctype, rcno, rcdesc, rcest, rcextra, driver } = resource;
    const day = boldIfToday(resource.rcdateiso, shortDate(resource.rcdateiso));
    if (rctype === 'Labour') return summaryLine(labour(resource), [day]);
    if (rctype === 'Vehicle') return summaryLine(html`${rcno} ${driver && html`<small>${driver}</small>`}`, [day]);
    return summaryLine(translate(rcdesc), [day, strings.num(rcest), strings.num(rcextra)]);
  },
};

export const detailsInventoryEstTemplate: RowTemplate<EstimatedLine> = {
  header(room) {
    const unit = measureUnit();
    const figure = unit === 'Lbs' || unit === 'Kgs' ? unit : `Volume (${unit})`;
    return summaryLine(translate(room), [translate('Dest'), translate('Qty'), translate(figure)], 'summaryGoods');
  },
  row(item) {
    const figure = strings.num(measures.userMeasure(item, 'remcostTotal'));
    const total = Number(item.rccubetot) ? figure : html`<strong class="summaryLacking">${figure}</strong>`;
    return summaryLine(
      translate(item.rcdesc),
      [translate(item.rcto.replace('Freight', '')), item.rcest, total],
      'summaryGoods',
    );
  },
};

const numberOf = ({ rctype, rcbarcode, rcno }: ActualLine): string => (rctype === 'Object' ? rcbarcode : rcno);

const numbered = (number: string, text: string) =>
  html`<span class="summaryNumbered"><span>${number}</span><span>${text}</span></span>`;

/** What a sparse line doesn't say, the warehouse may know of its object. */
function objectDetails(item: ActualLine) {
  const { record } = getBuffer('Object', item.rcbarcode);
  const object = record.ccode === item.inid ? { ...record, ...item } : item;
  const what = joinWithDashes(
    numberOf(item),
    orNone(item.rcpackshortcut, 'No Packing'),
    orNone(item.rcitemmake),
    item.rcdesc,
  );
  return html`<div>${what}<br><small>${joinWithDashes(mediumAndSize(object, 'No Medium'), `BCN ${orNone(item.rclot)}`)}</small></div>`;
}

const isDetailed = (): boolean => isSettingOn('ExtraObjectInfoSettings');

function detailsInventoryActTemplate(isFineArt: boolean): RowTemplate<ActualLine> {
  const room = (name: string) => (isFineArt || isDetailed() ? [] : [translate(name)]);
  return {
    header: (destination) =>
      summaryLine(numbered('#', translate(destination || 'Unknown')), room('Room'), 'summaryWide'),
    row: (item) =>
      isDetailed()
        ? objectDetails(item)
        : summaryLine(numbered(numberOf(item), translate(item.rcdesc)), room(item.rcroom), 'summaryWide'),
  };
}

export const householdInventoryTemplate = detailsInventoryActTemplate(false);
/** Works of art stand in no room. */
export const fineArtInventoryTemplate = detailsInventoryActTemplate(true);
