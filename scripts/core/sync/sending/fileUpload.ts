import { database } from '#database/database';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { events } from '#session/events';

/*
 * Files are uploaded one after the other, each with a sync run of its own. If the upload is interrupted, it continues
 * by itself, even after a restart of the app.
 */

/** `SyncingFiles` is lost when the app ends or the user signs out, so the storage remembers the upload as well. */
const storageKey = (): string => `files/${current.sync.username}`;

/** By the row ID of the file. */
const refusalReasons = new Map<string, string>();
events.on('sessionReset', () => refusalReasons.clear());

export const fileUpload = {
  isUnfinished: (): boolean => !!bb.get('SyncingFiles') || !!storage.get(storageKey()),

  markAsRunning(): void {
    bb.set('SyncingFiles', true);
    storage.set(storageKey(), 'Y');
  },

  markAsEnded(): void {
    bb.del('SyncingFiles');
    storage.remove(storageKey());
  },

  addRefusal: (fileId: string, reason: string): unknown => refusalReasons.set(fileId, reason),
  isRefused: (fileId: string): boolean => refusalReasons.has(fileId),
  countRefused: (): number => refusalReasons.size,

  /** The next upload sends the refused files again. */
  async showRefused(): Promise<void> {
    const reasons = new Map(refusalReasons);
    refusalReasons.clear();
    if (!reasons.size) return;
    const files = await database.q({
      table: 'File',
      fields: ['tableID', 'fifilename', 'fidesc', 'rpidnumber'],
      conditions: [{ name: 'tableID', op: 'in', val: [...reasons.keys()] }],
    });
    const lines = files.map(({ tableID: fileId, fifilename: fileName, fidesc: description, rpidnumber: jobNumber }) =>
      [jobNumber, description, fileName, reasons.get(String(fileId))].filter(Boolean).join(' – '),
    );
    const text = 'The office did not take these files:\n\n%1\n\nThey stay on this device.';
    events.emit('notice', { title: 'Files Not Sent', text, params: lines.join('\n'), canWait: true });
  },
};
