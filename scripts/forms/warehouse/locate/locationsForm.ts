import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { Code } from '#database/rows';
import { createState } from '#session/current';
import { isSameCode } from '../records/objectRecords';
import { createSearchRequest, SEARCH_FAILED, showRequestError } from '../records/objectRequests';
import { updateStoredCopies } from '../records/storedObjects';

const objects = new DataSource<Code>({ sort: [{ by: 'cnumber' }], search: ['cnumber', 'cdesc', 'cpacktypelist'] });
const state = createState({ text: '' });
let listedPlace = '';

/** Asks the office what stands there: what the device remembers may have been moved since. */
async function search(wanted = state.text): Promise<void> {
  const place = wanted.trim();
  state.text = place;
  if (!place) return;
  // Under another's name they would seem to stand there.
  if (!isSameCode(place, listedPlace)) objects.clear();
  const reply = await sync.sendRequest(createSearchRequest(place));
  showRequestError(reply, SEARCH_FAILED, '');
  const rows = await updateStoredCopies(reply.updates.Code);
  if (reply.outcome !== 'done' || place !== state.text) return;
  objects.search('');
  objects.set(rows.filter(({ ctype, clocation }) => ctype === 'Object' && isSameCode(clocation, place)));
  listedPlace = place;
}

/** Nothing is moved from here: the window only names the place to look at. */
async function locate(start?: string): Promise<void> {
  const chosen = await location.locate(start);
  if (chosen && chosen.code !== NO_LOCATION) await search(chosen.code);
}

export const locationsForm = {
  state,
  objects,
  search,
  locate,
  async lookup(): Promise<void> {
    const place = await location.lookup(state.text);
    if (place) await locate(place);
  },
  show: ({ visit }: PageEvent): void => barcode.enable(visit, { scan: search }),
  hide(): void {
    state.text = '';
    objects.clear();
  },
};
