/*
 * Prepares two timers that show the same large form, once through `dynamicModal` and once as a
 * cloned element. The form is opened once beforehand to obtain the element to clone, and closed
 * again before any timer runs.
 */
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { modals } from '#core/view/dialogs/modals';

const types = ['text', 'text', 'number', 'text', 'date', 'area'] as const;
/**
 * The 60 fields form six groups of ten, and the types repeat every six fields: field 8 is a number
 * in group 0.
 */
const values = Array.from({ length: 60 }, (_, index) => ({
  text: `Field ${index}`,
  value: `column${index}`,
  type: types[index % types.length],
  group: `Group ${Math.floor(index / 10)}`,
}));

const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

const openForm = () => void dynamicModal.open<Record<string, string>>({ title: 'Edit Item', item: {}, values });

async function measureShowing(show: () => void, hide: () => void): Promise<number> {
  await waitForPaint();
  const start = performance.now();
  show();
  await waitForPaint();
  const time = performance.now() - start;
  // Hiding happens after the time is taken, and the next paint is awaited so that it doesn't
  // burden the next measurement.
  hide();
  await waitForPaint();
  return time;
}

/** Both functions show the same 60 fields: as a form of the app, and as a plain copy of its elements. */
export async function createFormTimers(): Promise<Record<'form' | 'bare', () => Promise<number>>> {
  openForm();
  await waitForPaint();
  const formElement = document.querySelector('.editor')?.closest('.layer') as Element;
  const container = formElement.parentElement as Element;
  // Holds the latest clone, so that hiding removes exactly the one just shown.
  let copy = formElement;
  modals.back();
  const showCopy = () => {
    copy = container.appendChild(formElement.cloneNode(true) as Element);
  };
  return {
    form: () => measureShowing(openForm, modals.back),
    bare: () => measureShowing(showCopy, () => copy.remove()),
  };
}
