import { events } from '#session/events';
import source from '../../../xml/datamap.xml?raw';
import { type DataMap, parseDataMap } from './dataMap';
import { forceDetails } from './requestHeader';
import { createRequest, type RecordSet } from './syncRequest';

const map: DataMap = { xml: '', json: {}, tables: {}, indexes: [], traits: {} };

/** The worker thread doesn't use this object, but has a data map of its own. */
export const parse = {
  /** Is empty until `loadXml` has filled it. */
  map,

  async loadXml(): Promise<void> {
    if (map.xml === source) return;
    try {
      Object.assign(map, parseDataMap(source));
    } catch (error) {
      events.emit('notice', { title: 'XML Error', text: 'Error Loading Internal XML:\n%1', params: String(error) });
      throw error;
    }
  },

  create: (records: RecordSet | undefined, header: object): string => createRequest(map, records, forceDetails(header)),
};
