import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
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
  const step = (text: string, drawing: string, to: number) =>
    button({
      text: `${translate(text)}: ${nameOf(code)}`,
      icon: drawing,
      iconOnly: true,
      repeats: true,
      run: () => setCount(code, to),
    });
  return html`${step('Clear', 'close', 0)}${step('Fewer', 'minus', count - 1)}<b>${count}</b>${step('More', 'plus', count + 1)}`;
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
