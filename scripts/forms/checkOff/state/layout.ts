import { storage } from '#device/storage';
import { createState } from '#session/current';

const STORAGE_KEY = 'checkListLayout';

const icons = { Small: 'triple', Large: 'gridLarge', List: 'items' };
const modes = Object.keys(icons) as (keyof typeof icons)[];

const state = createState({
  mode: modes.find((mode) => mode === storage.get(STORAGE_KEY)) ?? 'Small',
  isSummaryVisible: true,
});

export const checkOffLayout = Object.assign(state, {
  icon: (): string => icons[state.mode],

  next(): void {
    state.mode = modes[modes.indexOf(state.mode) + 1] ?? 'Small';
    storage.set(STORAGE_KEY, state.mode);
  },
});
