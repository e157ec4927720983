import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { plusMinus } from '#core/view/controls/plusMinus';
import type { Template } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';

const icons: Record<string, string> = { Labour: 'client', Vehicle: 'truck' };

function nameOf({ ctype, cnumber, cdesc }: Code): string {
  if (ctype === 'Labour' || !cdesc) return cnumber;
  return ctype === 'Vehicle' ? `${cnumber} (${cdesc})` : translate(cdesc);
}

type SetCount = (code: Code, count: number) => void;

function counter(code: Code, count: number, setCount: SetCount) {
  const label = nameOf(code);
  const clear = () => setCount(code, 0);
  return html`
    ${button({ text: `${translate('Clear')}: ${label}`, icon: 'close', iconOnly: true, run: clear })}
    ${plusMinus({ label, step: (way) => setCount(code, count + way) }, html`<output>${count}</output>`)}`;
}

/** With `setCount` a picked row has a counter, otherwise a tick. */
export const addResourceListTemplate = (countOf: (code: Code) => number, setCount?: SetCount): Template<Code> => ({
  look: (code) => (countOf(code) ? 'done' : ''),
  row: (code) => html`
    ${icon(icons[code.ctype] ?? 'packing')}
    <div><b>${nameOf(code)}</b></div>
    ${countOf(code) && !setCount ? html`<span class="state">${icon('finished')}${translate('Selected')}</span>` : nothing}`,
  actions: (code) => (setCount && countOf(code) ? counter(code, countOf(code), setCount) : nothing),
});
