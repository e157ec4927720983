import { events } from '#session/events';
import source from '../../../xml/datamap.xml?raw';
import { type DataMap, parseDataMap } from './dataMap';
import { forceDetails } from './requestHeader';
import { createRequest, type RecordSet } from './syncRequest';

/** Empty until the first load; every load fills this same record. */
const map: DataMap = { xml: '', json: {}, tables: {}, indexes: [], traits: {} };

/**
 * The data map that ships with the app, and the messages written with it.
 * A worker or the office takes the functions of dataMap.ts and syncMessage.ts instead, and brings the map along.
 */
export const parse = {
  map,

  /** Rejects, and tells the user, when the file can't be read; what was loaded before stays. */
  async loadXml(): Promise<void> {
    if (map.xml === source) return;
    try {
      Object.assign(map, parseDataMap(source));
    } catch (error) {
      events.emit('notice', { title: 'XML Error', text: 'Error Loading Internal XML:\n%1', params: String(error) });
      throw error;
    }
  },

  /** The text of a request. The header is completed with the user, where he is, and his vehicle. */
  create: (records: RecordSet | undefined, header: object): string => createRequest(map, records, forceDetails(header)),
};
