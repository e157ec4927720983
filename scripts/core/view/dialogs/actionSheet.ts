import { html } from 'lit';
import { button, type Command } from '../controls/commands';
import { modals } from './modals';

/** An answer is a text, or anything that has one. */
export type Choice = string | Omit<Command, 'run'>;

const commandOf = (choice: Choice): Omit<Command, 'run'> => (typeof choice === 'string' ? { text: choice } : choice);

/** The short list that slides up from the bottom. Answers the chosen one as it was given; nothing for a cancel. */
export const choose = <const T extends Choice>(choices: readonly T[], title = ''): Promise<T | undefined> =>
  modals.show<T>((close) => ({
    id: 'globalActionSheet',
    layout: 'actionSheet',
    title,
    content: html`${choices.map((choice) => button({ ...commandOf(choice), run: () => close(choice) }, 'wide'))}`,
    buttons: [{ text: 'Cancel', run: () => close() }],
  }));
