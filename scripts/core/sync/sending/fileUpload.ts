import { database } from '#database/database';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { events } from '#session/events';

/*
 * Files are uploaded one after the other, each with a sync run of its own. If the upload is interrupted, it continues
 * by itself, even after a restart of the app.
 */

/** The key under which the device stores that the user's upload isn't finished. */
const storageKey = (): string => `files/${current.sync.username}`;

/** Why the server has refused files in this upload, by the row ID of the file. */
const refusalReasons = new Map<string, string>();
events.on('sessionReset', () => refusalReasons.clear());

/**
 * The state of an upload of files: whether it is finished, and which files the server has refused. An unfinished upload
 * is noted in `bb`, which all pages share, and on the device, so that the upload continues after a restart.
 */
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

  /**
   * Shows a notice with the files that the server has refused, if there are any. The files stay on the device, and the
   * next upload sends them again.
   */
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
