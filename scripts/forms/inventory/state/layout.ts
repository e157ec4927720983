import type { Visit } from '#core/view/pages/visit';
import { isYes } from '#session/codes';
import { drawable } from '#session/current';
import { screen } from './screen';

/** The style sheet divides at the same width. */
const PHONE = '(max-width: 599.9px)';

export const layout = drawable({ isPhone: false });

/** Turning the device changes what stands beside what, and nothing else. */
export function followWidth(visit: Visit): void {
  const width = matchMedia(PHONE);
  const measure = () => {
    layout.isPhone = width.matches;
    if (!width.matches) screen.isAdding = false;
  };
  measure();
  width.addEventListener('change', measure);
  visit.onEnd(() => width.removeEventListener('change', measure));
}

export const hasSideLists = (): boolean => !layout.isPhone && !screen.isAssets && isYes('ShowSideRooms');
