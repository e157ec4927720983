/*
 * Holds the templates for charges, tasks, resources and inventories in a job summary, each with a
 * header for a group and a row for a record. Most of their output goes through `summaryLine`, so a
 * header and its rows have to agree on the order of values and on the class. The templates are
 * created once when the module loads, therefore settings are read inside their functions, while
 * drawing.
 */
import { html } from 'lit';
import type { ActualLine, EstimatedLine, ResourceLine } from '#core/summary/sections';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Charge, DiaryEntry } from '#database/rows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { getBuffer, getSetting, isSettingOn } from '#session/codes';
import { inventoryTotalUnit, measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { mediumAndSize, orNone } from '#templates/warehouse/objectTemplate';
import { joinWithDashes } from '#values/text/strings';
import { boldIfToday, captions, shortDate, summaryLine, title } from './cells';

export const detailsChargeTemplate: RowTemplate<Charge> = {
  header: () => html`${title('Charges')}${captions(translate('Description'), ['Value'], 'summaryWide')}`,
  // An empty value is replaced by `PRICE_PENDING` before it is formatted.
  row: ({ ciddesc: description, cidvalue: value }) =>
    summaryLine(translateOfficeText(description), [strings.num(value || PRICE_PENDING)], 'summaryWide'),
};

export const detailsDiaryTemplate: RowTemplate<DiaryEntry> = {
  header: () =>
    html`${title('Tasks')}${captions(translate('Description'), ['Date', 'Start Time', 'OnSite Time'], 'summaryTimes')}`,
  row({ dddesc: description, dddateiso: date, ddtime: startTime, ddonsite: onSiteTime }) {
    // The order is that of the captions above. An entry without a date gets an empty first cell,
    // because `shortDate` returns an empty text unchanged.
    const dateAndTimes = [shortDate(date), measures.convertTime(startTime), measures.convertTime(onSiteTime)];
    // The date decides for the times too, so a task of today has its date and its filled times in
    // bold.
    return summaryLine(
      translate(description),
      dateAndTimes.map((text) => boldIfToday(date, text)),
      'summaryTimes',
    );
  },
};

/** For example "Jo (Packer) x 2". */
function labourText({ rcno: name, rcdesc: type, rcqty: workerCount }: ResourceLine): string {
  // Without the comparison, a worker entered just as "Packer" would be printed as "Packer
  // (Packer)".
  const hasType = isSettingOn('ShowLabourType') && type && type !== name;
  // The count is tested as a number, because the text "0" is truthy and would be printed as "x 0".
  // A count of 1 is shown.
  const hasWorkerCount = getSetting('ShowLabourQuantityInSummary').check('Yes') && !!Number(workerCount);
  return strings.arrayToString(' ', [name, hasType && `(${type})`, hasWorkerCount && `x ${workerCount}`]);
}

export const detailsResourcesTemplate: RowTemplate<ResourceLine> = {
  header(type) {
    // The list of materials isn't grouped by type. Its only group is called "1".
    const isMaterials = type === '1';
    // The empty caption stands above the day, which is the first value in a row of materials.
    if (isMaterials) return summaryLine(title('Materials'), ['', translate('Est'), translate('Ex')]);
    // Types other than "Vehicle" serve as their own title.
    return title(type === 'Vehicle' ? 'Vehicles' : type);
  },
  row(resource) {
    // The meaning of a field depends on the type: `rcno` is the vehicle here but the worker in
    // `labourText`, and `rcdesc` is a material here but the kind of labour there.
    const { rctype: type, rcno: vehicleName, driver, rcdateiso: date } = resource;
    const { rcdesc: material, rcest: estimatedQuantity, rcextra: extraQuantity } = resource;
    const day = boldIfToday(date, shortDate(date));
    if (type === 'Labour') return summaryLine(labourText(resource), [day]);
    // Without a driver the expression yields the empty value itself, so no empty `<small>` is
    // drawn.
    if (type === 'Vehicle') return summaryLine(html`${vehicleName} ${driver && html`<small>${driver}</small>`}`, [day]);
    // This is the fallback for every other type, so a new type needs its own branch above, unless
    // it has quantities like a material.
    return summaryLine(translate(material), [day, strings.num(estimatedQuantity), strings.num(extraQuantity)]);
  },
};

/** The value of an item without a volume is highlighted, because the item is missing in the total. */
export const detailsInventoryEstTemplate: RowTemplate<EstimatedLine> = {
  header(room) {
    const unit = inventoryTotalUnit();
    // A weight is captioned by its unit alone, such as "Kgs", but a unit "m3" gives "Volume (m3)".
    const measureCaption = unit === 'Lbs' || unit === 'Kgs' ? unit : `Volume (${unit})`;
    return summaryLine(
      translate(room),
      [translate('Dest'), translate('Qty'), translate(measureCaption)],
      'summaryGoods',
    );
  },
  row(item) {
    const { rcdesc: description, rcto: destination, rcest: quantity, rccubetot: totalVolume } = item;
    const volumeOrWeight = strings.num(measures.userMeasure(item, 'remcostTotal'));
    // Converted first, because a text such as "0.00" is truthy. A missing or unreadable total
    // becomes 0 or NaN, and both count as no volume.
    const hasVolume = !!Number(totalVolume);
    return summaryLine(
      translate(description),
      [
        translate(destination.replace('Freight', '')), // "Sea" for "Sea Freight"
        quantity,
        hasVolume ? volumeOrWeight : html`<strong class="summaryLacking">${volumeOrWeight}</strong>`,
      ],
      'summaryGoods',
    );
  },
};

/**
 * Objects are known by their barcode, other items by their number in the inventory.
 */
const itemNumberOf = ({ rctype: type, rcbarcode: barcode, rcno: itemNumber }: ActualLine): string =>
  type === 'Object' ? barcode : itemNumber;

const numberAndText = (number: string, text: string) =>
  html`<span class="summaryNumbered"><span>${number}</span><span>${text}</span></span>`;

/** The user knows the lot as "BCN". */
function objectDetails(item: ActualLine) {
  const { rcbarcode: barcode, inid: objectCode, rcpackshortcut: container, rcitemmake: artist } = item;
  const { rcdesc: title, rclot: lot } = item;
  const { record: warehouseObject } = getBuffer('Object', barcode);
  // The barcode alone isn't enough: if the codes differ, the record belongs to another object and
  // nothing of it may get into the details.
  const isSameObject = warehouseObject.ccode === objectCode;
  // The line is spread last, so its own fields win. With lot "7" in the line and "5" in the
  // warehouse, the lot stays "7".
  const object = isSameObject ? { ...warehouseObject, ...item } : item;
  // The title is printed as stored, unlike the description in `row`, which is translated.
  const identity = joinWithDashes(itemNumberOf(item), orNone(container, 'No Packing'), orNone(artist), title);
  const details = joinWithDashes(mediumAndSize(object, 'No Medium'), `BCN ${orNone(lot)}`);
  return html`<div>${identity}<br><small>${details}</small></div>`;
}

/** These details take the whole width of a row, so that there is no column for the room. */
const shouldShowObjectDetails = (): boolean => isSettingOn('ExtraObjectInfoSettings');

function detailsInventoryActTemplate(isFineArt: boolean): RowTemplate<ActualLine> {
  // `isFineArt` is fixed for each template, but the setting is asked again at each call.
  const hasRooms = () => !isFineArt && !shouldShowObjectDetails();
  // Returns a list of one value or none. Header and row both use it, so the column appears or
  // disappears in both. An empty text instead of an empty list would still take a cell.
  const roomColumn = (text: string) => (hasRooms() ? [translate(text)] : []);
  return {
    // A group without a destination is headed "Unknown".
    header: (destination) =>
      summaryLine(numberAndText('#', translate(destination || 'Unknown')), roomColumn('Room'), 'summaryWide'),
    row(item) {
      // Has to come first, since the object details replace the whole line, including its number.
      if (shouldShowObjectDetails()) return objectDetails(item);
      const { rcdesc: description, rcroom: room } = item;
      return summaryLine(numberAndText(itemNumberOf(item), translate(description)), roomColumn(room), 'summaryWide');
    },
  };
}

export const householdInventoryTemplate = detailsInventoryActTemplate(false);
/** Works of art have no rooms. */
export const fineArtInventoryTemplate = detailsInventoryActTemplate(true);
