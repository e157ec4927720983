import { html } from 'lit';
import { button, type Command } from '../controls/commands';
import { modals } from './modals';

/** One of the answers that the user can choose: a text, or an object with a `text` and more. */
export type Choice = string | Omit<Command, 'run'>;

const toCommand = (choice: Choice): Omit<Command, 'run'> => (typeof choice === 'string' ? { text: choice } : choice);

/**
 * Lets the user choose from a short list of buttons that slides up from the lower edge of the screen (an action sheet).
 * Returns the chosen element of `choices`, or undefined if the user cancels.
 */
export const showActionSheet = <const T extends Choice>(choices: readonly T[], title = ''): Promise<T | undefined> =>
  modals.show<T>((close) => ({
    id: 'globalActionSheet',
    layout: 'actionSheet',
    title,
    content: html`${choices.map((choice) => button({ ...toCommand(choice), run: () => close(choice) }, 'wide'))}`,
    buttons: [{ text: 'Cancel', run: () => close() }],
  }));
