import { render } from 'lit';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { SampleItem } from '#forms/testPage/testItemDialog';
import * as template from '#templates/testPage/testListTemplate';

const rows: SampleItem[] = Array.from({ length: 5000 }, (_, index) => ({
  tableID: index + 1,
  name: `${index + 1}. Sofa, three seats`,
  room: 'Living room',
  quantity: '2',
  volume: '1.85',
}));

export const pageOnScreen = () => document.querySelector('.page:not([hidden])') as HTMLElement;

export const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/**
 * Both functions show the same 5,000 rows: in a list of the app, and as plain elements. They measure until the first
 * rows are visible and the page can be scrolled to the last one.
 */
export async function createListTimers(): Promise<Record<'list' | 'bare', () => Promise<number>>> {
  const source = new DataSource<SampleItem>();
  const bareContainer = document.createElement('div');
  const listContainer = document.createElement('div');
  pageOnScreen().append(bareContainer, listContainer);
  render(list('benchList', { rows: source, template, onTap() {}, emptyText: '' }), listContainer);
  source.set(rows.slice(0, 1));
  const rowElement = listContainer.querySelector('.item') as HTMLElement;

  const measureFilling = async (fill: () => unknown) => {
    source.clear();
    bareContainer.replaceChildren();
    await waitForPaint();
    const start = performance.now();
    await fill();
    await waitForPaint();
    return performance.now() - start;
  };
  const fillList = () => source.set(rows);
  // The fastest plain way: copies of the rows that fit on the screen, and an empty element as high as all the others.
  const fillBareContainer = () => {
    const elements = rows.slice(0, 24).map(({ name }) => {
      const element = rowElement.cloneNode(true) as HTMLElement;
      (element.querySelector('b') as HTMLElement).textContent = name;
      return element;
    });
    const remainingSpace = Object.assign(document.createElement('div'), { style: `height: ${rows.length * 60}px` });
    bareContainer.append(...elements, remainingSpace);
  };
  return { list: () => measureFilling(fillList), bare: () => measureFilling(fillBareContainer) };
}

/** Scrolls as fast as a thumb does. Each late frame makes the page jerk. */
export async function countLateFrames(frameCount: number): Promise<number> {
  const page = pageOnScreen();
  const nextFrame = () => new Promise<number>(requestAnimationFrame);
  let lateFrames = 0;
  let lastTime = await nextFrame();
  for (let frame = 0; frame < frameCount; frame++) {
    page.scrollTop += 150;
    const time = await nextFrame();
    // A screen shows a frame every 17 milliseconds.
    if (time - lastTime > 25) lateFrames++;
    lastTime = time;
  }
  return lateFrames;
}
