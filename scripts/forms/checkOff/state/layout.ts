import { storage } from '#device/storage';
import { createState } from '#session/current';

const KEY = 'checkListLayout';

const icons = { Small: 'triple', Large: 'gridLarge', List: 'items' };
const modes = Object.keys(icons) as (keyof typeof icons)[];

const state = createState({ mode: modes.find((mode) => mode === storage.get(KEY)) ?? 'Small', isSummaryVisible: true });

/** How the page is laid out goes with the device, not with the job. */
export const layout = Object.assign(state, {
  icon: (): string => icons[state.mode],

  next(): void {
    state.mode = modes[modes.indexOf(state.mode) + 1] ?? 'Small';
    storage.set(KEY, state.mode);
  },
});
