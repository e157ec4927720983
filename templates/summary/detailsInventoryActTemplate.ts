/*
 * Draws the actual inventory of a job, grouped by destination. `layout` builds one template for
 * household goods and one for works of art, and both give more details of each object if a setting
 * asks for them. Header and rows get the room from the same function, so they agree on whether
 * there is such a column.
 */
import { html, type TemplateResult } from 'lit';
import type { ActualLine } from '#core/summary/sections';
import type { Template } from '#core/view/lists/listRow';
import { getBuffer, isYes } from '#session/codes';
import { translate } from '#session/language/translation';
import { described, orNone } from '#templates/warehouse/objectTemplate';
import { dashed } from '#values/text/strings';
import { line } from './cells';

/**
 * This is a function because the templates below are built when the module loads, but the setting
 * is needed while drawing.
 */
const isDetailed = (): boolean => isYes('ExtraObjectInfoSettings');

const numberOf = ({ rctype, rcbarcode, rcno }: ActualLine): string => (rctype === 'Object' ? rcbarcode : rcno);

const numbered = (number: string, text: string) =>
  html`<span class="summaryNumbered"><span>${number}</span><span>${text}</span></span>`;

/** What a sparse line doesn't say, the warehouse may know of its object. */
function objectDetails(item: ActualLine): TemplateResult {
  const { record } = getBuffer('Object', item.rcbarcode);
  // A record whose code differs from the `inid` of the line is ignored. The line is spread last,
  // so its value wins where both have the same field.
  const object = record.ccode === item.inid ? { ...record, ...item } : item;
  const what = dashed(numberOf(item), orNone(item.rcpackshortcut, 'No Packing'), orNone(item.rcitemmake), item.rcdesc);
  return html`<div>${what}<br><small>${dashed(described(object, 'No Medium'), `BCN ${orNone(item.rclot)}`)}</small></div>`;
}

function layout(isFineArt: boolean): Template<ActualLine> {
  // An empty list leaves the column out, whereas an empty text would still be a value of the line.
  const room = (name: string) => (isFineArt || isDetailed() ? [] : [translate(name)]);
  return {
    header: (destination) => line(numbered('#', translate(destination || 'Unknown')), room('Room'), 'summaryWide'),
    row: (item) =>
      isDetailed()
        ? objectDetails(item)
        : line(numbered(numberOf(item), translate(item.rcdesc)), room(item.rcroom), 'summaryWide'),
  };
}

export const household = layout(false);
/** Works of art stand in no room. */
export const fineArt = layout(true);
