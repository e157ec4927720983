import { signal } from '@preact/signals-core';

interface Circle {
  func?(): unknown;
  icon: string;
  visible: boolean;
}

const circle = signal<Circle>({ icon: '', visible: false });
const change = (part: Partial<Circle>): void => {
  circle.value = { ...circle.value, ...part };
};

/** The one round button that floats over the page and runs the screen's own action; see `lists.setRefresh`. */
export const popupCircle = {
  init(action?: { func?(): unknown; icon?: string }): void {
    if (action) change({ func: action.func, icon: action.icon || 'checklist' });
  },
  show: (): void => change({ visible: true }),
  hide: (): void => change({ visible: false }),
  click: (): unknown => circle.value.func?.(),
  /** Read inside an `effect`, it follows. */
  state: (): Readonly<Circle> => circle.value,
};

/** Shows the floating button for this action; without one, hides it. */
export function setRefresh(action?: () => unknown, icon = 'refresh'): void {
  if (!action) {
    popupCircle.hide();
    return;
  }
  popupCircle.init({ func: action, icon });
  popupCircle.show();
}
