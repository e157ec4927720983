import { html } from 'lit';
import { button, type Command } from '../controls/commands';
import { modals } from './modals';

export type Choice = string | Omit<Command, 'run'>;

const toCommand = (choice: Choice): Omit<Command, 'run'> => (typeof choice === 'string' ? { text: choice } : choice);

/** Returns undefined if the user cancels. */
export const showActionSheet = <const T extends Choice>(choices: readonly T[], title = ''): Promise<T | undefined> =>
  modals.show<T>((close) => ({
    id: 'globalActionSheet',
    layout: 'actionSheet',
    title,
    content: html`${choices.map((choice) => button({ ...toCommand(choice), run: () => close(choice) }, 'wide'))}`,
    buttons: [{ text: 'Cancel', run: () => close() }],
  }));
