import { events } from '#session/events';
import source from '../../../xml/datamap.xml?raw';
import { type DataMap, parseDataMap } from './dataMap';
import { forceDetails } from './requestHeader';
import { createRequest, type RecordSet } from './syncRequest';

/** Is empty until `loadXml` has filled it. */
const map: DataMap = { xml: '', json: {}, tables: {}, indexes: [], traits: {} };

/**
 * The data map describes all tables and columns, and their names at the office. This object has the loaded map and
 * writes requests with it. The worker thread calls the functions of `dataMap.ts` and `syncRequest.ts` instead, and
 * passes a map of its own.
 */
export const parse = {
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

  /** Returns the XML of a request. The user, their position and their vehicle are added to the header. */
  create: (records: RecordSet | undefined, header: object): string => createRequest(map, records, forceDetails(header)),
};
