import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { modals } from '#core/view/dialogs/modals';

const types = ['text', 'text', 'number', 'text', 'date', 'area'] as const;
const values = Array.from({ length: 60 }, (_, place) => ({
  text: `Field ${place}`,
  value: `column${place}`,
  type: types[place % types.length],
  group: `Group ${Math.floor(place / 10)}`,
}));

const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

const open = () => void dynamicModal.open<Record<string, string>>({ title: 'Edit Item', item: {}, values });

async function time(show: () => void, hide: () => void): Promise<number> {
  await painted();
  const start = performance.now();
  show();
  await painted();
  const taken = performance.now() - start;
  hide();
  await painted();
  return taken;
}

/** Two ways to show the same 60 fields: by the editor, and as a plain copy of its elements. */
export async function createFormTimers(): Promise<Record<'form' | 'bare', () => Promise<number>>> {
  open();
  await painted();
  const model = document.querySelector('.editor')?.closest('.layer') as Element;
  const place = model.parentElement as Element;
  let copy = model;
  modals.back();
  const showCopy = () => {
    copy = place.appendChild(model.cloneNode(true) as Element);
  };
  return { form: () => time(open, modals.back), bare: () => time(showCopy, () => copy.remove()) };
}
