import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { helpScreen } from '#core/view/dialogs/helpScreen';
import { toPage } from '../history/openPage';
import { openTarget } from './targets';

const page = (text: string, icon: string, address: string): Command => ({
  text,
  icon,
  run: () => toPage(address),
});

function showHelp(): void {
  helpScreen.resetHelp();
  helpScreen.showHelp('Tools');
}

/** The tools that every office's devices have, for a toolbar. */
export const sToolsContext: readonly Command[] = [
  page('About', 'about', 'about.html'),
  page('Backup', 'save', 'backup.html'),
  page('Delete Jobs', 'trash', 'delete.html'),
  { text: 'Help', icon: 'help', run: showHelp },
  { text: 'Logout', icon: 'logout', run: () => openTarget('logout()') },
  page('Personalise', 'colour', 'settings.html?type=personalise'),
  { text: 'Refresh Codes', icon: 'refresh', run: () => sync.getCodes().catch(sync.catchSync) },
  page('Settings', 'settings', 'settings.html'),
  page('Sync', 'wifi', 'sync.html'),
  page('Wizard', 'lightning', 'wizard.html'),
];
