import { events } from '#session/events';
import source from '../../../xml/datamap.xml?raw';
import { type DataMap, parseDataMap } from './dataMap';
import { forceDetails } from './requestHeader';
import { createRequest, type RecordSet } from './syncRequest';

/** Is empty until `loadXml` has filled it. */
const map: DataMap = { xml: '', json: {}, tables: {}, indexes: [], traits: {} };

/**
 * Loads the data map (`xml/datamap.xml`) and writes the XML of requests with it. The data map describes all tables and
 * columns, and their names on the server. The worker thread has a map of its own, so it doesn't use this object.
 */
export const parse = {
  /** The data map. It is empty until `loadXml` has filled it. */
  map,

  /** Loads the data map. If that fails, the user is told, and a map that was loaded before stays. */
  async loadXml(): Promise<void> {
    if (map.xml === source) return;
    try {
      Object.assign(map, parseDataMap(source));
    } catch (error) {
      events.emit('notice', { title: 'XML Error', text: 'Error Loading Internal XML:\n%1', params: String(error) });
      throw error;
    }
  },

  /**
   * Returns the XML of a request with these rows. `forceDetails` adds the user, their position and their vehicle to the
   * header.
   */
  create: (records: RecordSet | undefined, header: object): string => createRequest(map, records, forceDetails(header)),
};
