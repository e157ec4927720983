import { render } from 'lit';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { SampleItem } from '#forms/testPage/testItemDialog';
import * as template from '#templates/testPage/testListTemplate';

const rows: SampleItem[] = Array.from({ length: 5000 }, (_, position) => ({
  tableID: position + 1,
  name: `${position + 1}. Sofa, three seats`,
  room: 'Living room',
  quantity: '2',
  volume: '1.85',
}));

export const pageOnScreen = () => document.querySelector('.page:not([hidden])') as HTMLElement;

/** Comes back when what was drawn is on screen. */
export const waitForPaint = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Two ways to show the same rows on the page on screen. Each answers how long it took until the first screen stood there and all could be scrolled to. */
export async function createListTimers(): Promise<Record<'list' | 'bare', () => Promise<number>>> {
  const source = new DataSource<SampleItem>();
  const bare = document.createElement('div');
  const place = document.createElement('div');
  pageOnScreen().append(bare, place);
  render(list('benchList', { rows: source, template, onTap() {}, emptyText: '' }), place);
  source.set(rows.slice(0, 1));
  const model = place.querySelector('.item') as HTMLElement;

  const time = async (work: () => unknown) => {
    source.clear();
    bare.replaceChildren();
    await waitForPaint();
    const start = performance.now();
    await work();
    await waitForPaint();
    return performance.now() - start;
  };
  const fillList = () => source.set(rows);
  // The fastest plain way: copies of the rows that a screen can show, and empty room for the others.
  const fillBare = () => {
    const elements = rows.slice(0, 24).map(({ name }) => {
      const element = model.cloneNode(true) as HTMLElement;
      (element.querySelector('b') as HTMLElement).textContent = name;
      return element;
    });
    bare.append(...elements, Object.assign(document.createElement('div'), { style: `height: ${rows.length * 60}px` }));
  };
  return { list: () => time(fillList), bare: () => time(fillBare) };
}

/** Scrolls as a quick thumb does, and answers how many of so many frames came late. */
export async function countLateFrames(count: number): Promise<number> {
  const page = pageOnScreen();
  const nextFrame = () => new Promise<number>(requestAnimationFrame);
  let late = 0;
  let last = await nextFrame();
  for (let frame = 0; frame < count; frame++) {
    page.scrollTop += 150;
    const now = await nextFrame();
    if (now - last > 25) late++;
    last = now;
  }
  return late;
}
