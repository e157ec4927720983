import { html, type TemplateResult } from 'lit';
import type { ActualLine } from '#core/summary/sections';
import type { Template } from '#core/view/lists/listRow';
import { isYes } from '#session/codes';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { line } from './cells';

const isDetailed = (): boolean => isYes('ExtraObjectInfoSettings');

const numberOf = ({ rctype, rcbarcode, rcno }: ActualLine): string => (rctype === 'Object' ? rcbarcode : rcno);

const numbered = (number: string, text: string) =>
  html`<span class="summaryNumbered"><span>${number}</span><span>${text}</span></span>`;

function objectDetails(item: ActualLine): TemplateResult {
  const size = [item.rcdepth, item.rcwidth, item.rcheight].map((side) => measures.calcMeasure(side || '0', true));
  const what = [numberOf(item), item.rcpackshortcut || translate('No Packing'), item.rcitemmake || 'N.A', item.rcdesc];
  const how = [item.rcitemfinish || translate('No Medium'), `${size.join(' x ')} cms`, `${item.rckgs || '0'}Kgs`];
  return html`<div>${what.join(' - ')}<br><small>${[...how, `BCN ${item.rclot || 'N.A'}`].join(' - ')}</small></div>`;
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
