import { database } from '#database/database';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { events } from '#session/events';

/*
 * Files go one after the other, a run for each. A series that was broken off goes on by itself, also after a restart.
 */

const keyOf = (): string => `files/${current.sync.username}`;

/** The files that the office has refused in this series, by row id, with its reasons. */
const refused = new Map<string, string>();
events.on('sessionReset', () => refused.clear());

export const fileUpload = {
  isUnfinished: (): boolean => !!bb.get('SyncingFiles') || !!storage.get(keyOf()),

  start(): void {
    bb.set('SyncingFiles', true);
    storage.set(keyOf(), 'Y');
  },

  end(): void {
    bb.del('SyncingFiles');
    storage.remove(keyOf());
  },

  addRefusal: (file: string, reason: string): unknown => refused.set(file, reason),
  isRefused: (file: string): boolean => refused.has(file),
  countRefused: (): number => refused.size,

  /** Names the refused files to the user; they stay on the device, and the next series tries them again. */
  async showRefused(): Promise<void> {
    const reasons = new Map(refused);
    refused.clear();
    if (!reasons.size) return;
    const files = await database.q({
      table: 'File',
      fields: ['tableID', 'fifilename', 'fidesc', 'rpidnumber'],
      conditions: [{ name: 'tableID', op: 'in', val: [...reasons.keys()] }],
    });
    const lines = files.map(({ tableID, fifilename, fidesc, rpidnumber }) =>
      [rpidnumber, fidesc, fifilename, reasons.get(String(tableID))].filter(Boolean).join(' – '),
    );
    const text = 'The office did not take these files:\n\n%1\n\nThey stay on this device.';
    events.emit('notice', { title: 'Files Not Sent', text, params: lines.join('\n'), canWait: true });
  },
};
