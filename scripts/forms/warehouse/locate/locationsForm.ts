/*
 * Lists the objects that the server reports at a location, which the user can type, scan or pick.
 * Each way leads to `listObjectsAt`, which sends a search, stores the received rows on the device,
 * and shows those that are objects at this location. `state.text` also tells whether a reply is
 * still wanted when it arrives.
 */
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { location, NO_LOCATION } from '#core/toolkit/lookup/location';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { ReferenceData } from '#database/rows';
import { createState } from '#session/current';
import { isSameCode } from '../records/objectRecords';
import { createSearchRequest, SEARCH_OR_MOVE_FAILED, showRequestError } from '../records/objectRequests';
import { updateStoredCopies } from '../records/storedObjects';

const objects = new DataSource<ReferenceData>({
  sort: [{ by: 'cnumber' }],
  search: ['cnumber', 'cdesc', 'cpacktypelist'],
});
const state = createState({ text: '' });
let listedLocation = '';

/** Always asks the server, because objects may have been moved since the last sync. */
async function listObjectsAt(text = state.text): Promise<void> {
  const searchedLocation = text.trim();
  state.text = searchedLocation;
  if (!searchedLocation) return;
  // If the search fails, the objects of another location must not remain in the list.
  if (!isSameCode(searchedLocation, listedLocation)) objects.clear();
  const result = await sync.sendRequest(createSearchRequest(searchedLocation));
  showRequestError(result, SEARCH_OR_MOVE_FAILED, '');
  // Received rows are stored even if the list no longer needs them, so this comes before the check
  // below.
  const receivedObjects = await updateStoredCopies(result.updates.Code);
  // If the user searches for A and then for B, `state.text` is B when the reply for A arrives, so
  // A's objects are not listed.
  const hasNewSearch = searchedLocation !== state.text;
  if (result.outcome !== 'done' || hasNewSearch) return;
  objects.search('');
  const objectsAtLocation = receivedObjects.filter(
    ({ ctype, clocation }) => ctype === 'Object' && isSameCode(clocation, searchedLocation),
  );
  objects.set(objectsAtLocation);
  listedLocation = searchedLocation;
}

async function chooseAndListLocation(start?: string): Promise<void> {
  const selectedLocation = await location.locate(start);
  // Cancelling the choice, or choosing "no location", leaves the current list alone.
  if (selectedLocation && selectedLocation.code !== NO_LOCATION) await listObjectsAt(selectedLocation.code);
}

export const locationsForm = {
  state,
  objects,
  search: listObjectsAt,
  locate: chooseAndListLocation, // moves nothing, unlike `locate` on other pages
  async lookup(): Promise<void> {
    const locationCode = await location.lookup(state.text);
    if (locationCode) await chooseAndListLocation(locationCode);
  },
  show: ({ visit }: PageEvent): void => barcode.enable(visit, { scan: listObjectsAt }),
  hide(): void {
    // This also discards the reply to a search that is still running, because its location no
    // longer equals `state.text`.
    state.text = '';
    objects.clear();
  },
};
