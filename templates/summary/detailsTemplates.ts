import { html } from 'lit';
import { measureUnit } from '#core/summary/jobValues';
import type { ActualLine, EstimatedLine, Resource } from '#core/summary/sections';
import type { Template } from '#core/view/lists/listRow';
import type { Custinvd, Diary } from '#database/rows';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { getBuffer, getSetting, isYes } from '#session/codes';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { inWords, translate } from '#session/language/translation';
import { described, orNone } from '#templates/warehouse/objectTemplate';
import { dashed } from '#values/text/strings';
import { captions, line, onDay, shortDate, title } from './cells';

export const detailsChargeTemplate: Template<Custinvd> = {
  header: () => html`${title('Charges')}${captions(translate('Description'), ['Value'], 'summaryWide')}`,
  row: ({ ciddesc, cidvalue }) => line(inWords(ciddesc), [strings.num(cidvalue || UNPRICED)], 'summaryWide'),
};

export const detailsDiaryTemplate: Template<Diary> = {
  header: () =>
    html`${title('Tasks')}${captions(translate('Description'), ['Date', 'Start Time', 'OnSite Time'], 'summaryTimes')}`,
  row({ dddesc, dddateiso, ddtime, ddonsite }) {
    const cells = [shortDate(dddateiso), measures.convertTime(ddtime), measures.convertTime(ddonsite)];
    return line(
      translate(dddesc),
      cells.map((text) => onDay(dddateiso, text)),
      'summaryTimes',
    );
  },
};

function labour({ rcno, rcdesc, rcqty }: Resource): string {
  const type = isYes('ShowLabourType') && rcdesc && rcdesc !== rcno && `(${rcdesc})`;
  const quantity = getSetting('ShowLabourQuantityInSummary').check('Yes') && !!Number(rcqty) && `x ${rcqty}`;
  return strings.arrayToString(' ', [rcno, type, quantity]);
}

export const detailsResourcesTemplate: Template<Resource> = {
  header(type) {
    if (type === '1') return line(title('Materials'), ['', translate('Est'), translate('Ex')]);
    return title(type === 'Vehicle' ? 'Vehicles' : type);
  },
  row(resource) {
    const { rctype, rcno, rcdesc, rcest, rcextra, driver } = resource;
    const day = onDay(resource.rcdateiso, shortDate(resource.rcdateiso));
    if (rctype === 'Labour') return line(labour(resource), [day]);
    if (rctype === 'Vehicle') return line(html`${rcno} ${driver && html`<small>${driver}</small>`}`, [day]);
    return line(translate(rcdesc), [day, strings.num(rcest), strings.num(rcextra)]);
  },
};

export const detailsInventoryEstTemplate: Template<EstimatedLine> = {
  header(room) {
    const unit = measureUnit();
    const figure = unit === 'Lbs' || unit === 'Kgs' ? unit : `Volume (${unit})`;
    return line(translate(room), [translate('Dest'), translate('Qty'), translate(figure)], 'summaryGoods');
  },
  row(item) {
    const figure = strings.num(measures.userMeasure(item, 'remcostTotal'));
    const total = Number(item.rccubetot) ? figure : html`<strong class="summaryLacking">${figure}</strong>`;
    return line(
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
  const what = dashed(numberOf(item), orNone(item.rcpackshortcut, 'No Packing'), orNone(item.rcitemmake), item.rcdesc);
  return html`<div>${what}<br><small>${dashed(described(object, 'No Medium'), `BCN ${orNone(item.rclot)}`)}</small></div>`;
}

const isDetailed = (): boolean => isYes('ExtraObjectInfoSettings');

function detailsInventoryActTemplate(isFineArt: boolean): Template<ActualLine> {
  const room = (name: string) => (isFineArt || isDetailed() ? [] : [translate(name)]);
  return {
    header: (destination) => line(numbered('#', translate(destination || 'Unknown')), room('Room'), 'summaryWide'),
    row: (item) =>
      isDetailed()
        ? objectDetails(item)
        : line(numbered(numberOf(item), translate(item.rcdesc)), room(item.rcroom), 'summaryWide'),
  };
}

export const household = detailsInventoryActTemplate(false);
/** Works of art stand in no room. */
export const fineArt = detailsInventoryActTemplate(true);
