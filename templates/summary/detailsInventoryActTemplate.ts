import { html, type TemplateResult } from 'lit';
import type { ActualLine } from '#core/summary/sections';
import type { Template } from '#core/view/lists/listRow';
import { getBuffer, getSetting, isYes } from '#session/codes';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { line } from './cells';

const isDetailed = (): boolean => isYes('ExtraObjectInfoSettings');

const numberOf = ({ rctype, rcbarcode, rcno }: ActualLine): string => (rctype === 'Object' ? rcbarcode : rcno);

const numbered = (number: string, text: string) =>
  html`<span class="summaryNumbered"><span>${number}</span><span>${text}</span></span>`;

/** What a sparse line doesn't say, the warehouse may know of its object; what nobody knows is left out. */
function objectDetails(item: ActualLine): TemplateResult {
  const { record } = getBuffer('Object', item.rcbarcode);
  const known: Partial<typeof record> = record.ccode === item.inid ? record : {};
  const sides = [item.rcdepth || known.cdepth, item.rcwidth || known.cwidth, item.rcheight || known.cheight];
  const size = sides.flatMap((side) => (Number(side) ? measures.calcMeasure(side, true) : [])).join(' x ');
  const weight = Number(item.rckgs) ? item.rckgs : known.ckgs;
  const what = dashed(numberOf(item), item.rcpackshortcut || translate('No Packing'), item.rcitemmake, item.rcdesc);
  const how = dashed(
    item.rcitemfinish || known.cspecial,
    size && `${size} ${getSetting('PreferredMeasure').value}`,
    Number(weight) && `${weight}Kgs`,
    item.rclot && `BCN ${item.rclot}`,
  );
  return html`<div>${what}<br><small>${how}</small></div>`;
}

function layout(isFineArt: boolean): Template<ActualLine> {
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
