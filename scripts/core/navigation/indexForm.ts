import { trackPageView } from '../session/telemetry';
import { lists } from '../view/lists';

/** What every page has in common when it shows: no screen needs to do it itself. */
export const indexForm = {
  show(): void {
    trackPageView();
    lists.setRefresh();
  },
};
