import { map } from '#core/maps/map';
import { exportToPdf } from '#core/pdf/exportToPdf';
import { setStyle } from '#core/user/settings';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import { lifecycle } from '#device/lifecycle';
import { importBackup } from '../backup/importBackup';

let hearsBack = false;

async function restore(chosen: File): Promise<void> {
  const refusal = await spinner.during(async () => importBackup(await chosen.text()));
  if (!refusal) await setStyle();
  await message.alert(refusal ?? 'Import complete', { title: refusal ? 'Import Failed' : '' });
}

/** Tools for trying a device, and the way back for a backup. */
export const testForm = {
  async loadFile({ target }: Event): Promise<void> {
    const chooser = target as HTMLInputElement;
    const chosen = chooser.files?.[0];
    if (chosen) await attempt('Import', () => restore(chosen));
    // Else the same file could not be chosen again.
    chooser.value = '';
  },

  async addGeofence(): Promise<void> {
    await message.alert('add Geofence', { title: 'Add' });
    await map.addFences([{ id: 'home', lat: 51.4779, lng: -0.0015, rad: 100, trans: 3 }]);
  },
  removeGeofences: () => map.removeAllFences(),

  async exportToPdf(content: Element | null): Promise<void> {
    const saved = await spinner.during(() => exportToPdf({ content, desc: 'Local Report' }));
    if (!saved) await message.alert('The PDF could not be made.', { title: 'Error' });
  },

  testBack(): void {
    if (!hearsBack) lifecycle.onBack(() => void message.alert('alert!'));
    hearsBack = true;
  },
};
