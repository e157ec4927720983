import { map } from '#core/maps/map';
import { exportToPdf } from '#core/pdf/exportToPdf';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { lifecycle } from '#device/lifecycle';
import { restoreBackup } from '../backup/importBackup';

let isListeningToBackButton = false;

/** On this page, developers test functions of a device. */
export const testForm = {
  async loadFile({ target }: Event): Promise<void> {
    const fileInput = target as HTMLInputElement;
    const chosenFile = fileInput.files?.[0];
    if (chosenFile) await restoreBackup(chosenFile);
    // Clear the field. Otherwise the same file could not be chosen again.
    fileInput.value = '';
  },

  async addGeofence(): Promise<void> {
    await message.alert('add Geofence', { title: 'Add' });
    // `trans: 3` reports when the device enters and when it leaves the circle.
    await map.addFences([{ id: 'home', lat: 51.4779, lng: -0.0015, rad: 100, trans: 3 }]);
  },
  removeGeofences: () => map.removeAllFences(),

  async exportToPdf(content: Element | null): Promise<void> {
    const isSaved = await spinner.showDuring(() => exportToPdf({ content, desc: 'Local Report' }));
    if (!isSaved) await message.alert('The PDF could not be made.', { title: 'Error' });
  },

  testBack(): void {
    if (!isListeningToBackButton) lifecycle.onBack(() => void message.alert('alert!'));
    isListeningToBackButton = true;
  },
};
