import { sync } from '#core/sync/sync';
import { helpScreen } from '#core/view/layers/helpScreen';
import { toPage } from '../history/openPage';
import type { ContextMenuEntry } from './contextEntries';
import { openTarget } from './targets';

const page = (text: string, icon: string, address: string): ContextMenuEntry => ({
  text,
  icon,
  click: () => toPage(address),
});

function showHelp(): void {
  helpScreen.resetHelp();
  helpScreen.showHelp('Tools');
}

/** The tools that every office's devices have, as a context row. */
export const sToolsContext: readonly ContextMenuEntry[] = [
  page('About', 'about', 'about.html'),
  page('Backup', 'save', 'backup.html'),
  page('Delete Jobs', 'trash', 'delete.html'),
  { text: 'Help', icon: 'help', click: showHelp },
  { text: 'Logout', icon: 'logout', click: () => openTarget('logout()') },
  page('Personalise', 'colour', 'settings.html?type=personalise'),
  { text: 'Refresh Codes', icon: 'refresh', click: () => sync.getCodes().catch(sync.catchSync) },
  page('Settings', 'settings', 'settings.html'),
  page('Sync', 'wifi', 'sync.html'),
  page('Wizard', 'lightning', 'wizard.html'),
];
