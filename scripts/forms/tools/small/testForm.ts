import { map } from '#core/maps/map';
import { exportToPdf } from '#core/pdf/exportToPdf';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { lifecycle } from '#device/lifecycle';
import { restoreBackup } from '../backup/importBackup';

let hearsBack = false;

/** Tools for trying a device. */
export const testForm = {
  async loadFile({ target }: Event): Promise<void> {
    const chooser = target as HTMLInputElement;
    const chosen = chooser.files?.[0];
    if (chosen) await restoreBackup(chosen);
    // Else the same file could not be chosen again.
    chooser.value = '';
  },

  async addGeofence(): Promise<void> {
    await message.alert('add Geofence', { title: 'Add' });
    await map.addFences([{ id: 'home', lat: 51.4779, lng: -0.0015, rad: 100, trans: 3 }]);
  },
  removeGeofences: () => map.removeAllFences(),

  async exportToPdf(content: Element | null): Promise<void> {
    const saved = await spinner.showDuring(() => exportToPdf({ content, desc: 'Local Report' }));
    if (!saved) await message.alert('The PDF could not be made.', { title: 'Error' });
  },

  testBack(): void {
    if (!hearsBack) lifecycle.onBack(() => void message.alert('alert!'));
    hearsBack = true;
  },
};
