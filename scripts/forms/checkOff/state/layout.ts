import { storage } from '#device/storage';
import { createState } from '#session/current';

const STORAGE_KEY = 'checkListLayout';

const icons = { Small: 'triple', Large: 'gridLarge', List: 'items' };
const modes = Object.keys(icons) as (keyof typeof icons)[];

const state = createState({
  mode: modes.find((mode) => mode === storage.get(STORAGE_KEY)) ?? 'Small',
  isSummaryVisible: true,
});

/**
 * The layout of the check-off page: the size of the tiles (`mode`), which is stored on the device, and whether the
 * summary of the checks is shown.
 */
export const checkOffLayout = Object.assign(state, {
  icon: (): string => icons[state.mode],

  /** Switches to the next size of the tiles. */
  next(): void {
    state.mode = modes[modes.indexOf(state.mode) + 1] ?? 'Small';
    storage.set(STORAGE_KEY, state.mode);
  },
});
