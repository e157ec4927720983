import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { helpScreen } from '#core/view/dialogs/helpScreen';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { pause } from '#device/timing';
import { openSampleForm } from './sampleForm';
import { testPageForm } from './testPageForm';

async function askPassword(): Promise<void> {
  const { buttonIndex, input1 } = await message.prompt('Password:', { title: 'Client lock', secret: 'lockWord' });
  if (buttonIndex === 1) await message.alert('%1 characters', { title: 'Thank you', params: input1.length });
}

async function chooseCondition(): Promise<void> {
  const condition = await showActionSheet(['Good', 'Scratched, top', 'Broken']);
  if (condition) message.popup(condition);
}

async function countToTen(showProgress: (value: number, maximum: number) => void): Promise<void> {
  for (let value = 0; value <= 10; value++) {
    showProgress(value, 10);
    await pause(200);
  }
}

export const testDialogs: Command[] = [
  {
    text: 'Alert',
    icon: 'info',
    run: () => message.alert('Your job assignments have changed.', { title: 'Changes to Jobs' }),
  },
  { text: 'Confirm', icon: 'trash', run: () => testPageForm.items.visibleRows.slice(0, 1).map(testPageForm.remove) },
  { text: 'Prompt', icon: 'locked', run: askPassword },
  { text: 'Popup', icon: 'chat', run: () => message.popup('Lift booked for 9:15', 'long') },
  { text: 'Action sheet', icon: 'condition', run: chooseCondition },
  { text: 'Modal', icon: 'edit', run: () => testPageForm.items.visibleRows.slice(0, 1).map(testPageForm.edit) },
  { text: 'Form', icon: 'compose', run: openSampleForm },
  { text: 'Busy', icon: 'time', run: () => spinner.showDuring(() => pause(1500)) },
  { text: 'Progress', icon: 'sync', run: () => spinner.progressBar(countToTen) },
  { text: 'Help', icon: 'help', run: () => helpScreen.showHelp('Catalogue', 'Catalogue') },
];
