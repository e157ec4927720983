import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { helpScreen } from '#core/view/dialogs/helpScreen';
import { toPage } from '../history/openPage';
import { openMenuTarget } from './targets';

const openCommand = (text: string, icon: string, address: string): Command => ({
  text,
  icon,
  run: () => toPage(address),
});

function showHelp(): void {
  helpScreen.resetHelp();
  helpScreen.showHelp('Tools');
}

export const sToolsContext: readonly Command[] = [
  openCommand('About', 'about', 'about.html'),
  openCommand('Backup', 'save', 'backup.html'),
  openCommand('Delete Jobs', 'trash', 'delete.html'),
  { text: 'Help', icon: 'help', run: showHelp },
  { text: 'Logout', icon: 'logout', run: () => openMenuTarget('logout()') },
  openCommand('Personalise', 'colour', 'settings.html?type=personalise'),
  // `catchSync` logs an error and hides the busy indicator.
  { text: 'Refresh Codes', icon: 'refresh', run: () => sync.getCodes().catch(sync.catchSync) },
  openCommand('Settings', 'settings', 'settings.html'),
  openCommand('Sync', 'wifi', 'sync.html'),
  openCommand('Wizard', 'lightning', 'wizard.html'),
];
