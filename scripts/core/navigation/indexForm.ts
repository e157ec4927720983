import { lists } from '#core/view/lists/lists';
import { trackPageView } from '#session/telemetry';

/** What every page has in common when it shows: no screen needs to do it itself. */
export const indexForm = {
  show(): void {
    trackPageView();
    lists.setRefresh();
  },
};
