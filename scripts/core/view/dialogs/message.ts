import { signal } from '@preact/signals-core';
import { getSetting } from '#session/codes';
import { events } from '#session/events';
import { type TextParameter, translate } from '#session/language/translation';
import type { Command } from '../controls/commands';

/** The options of a message or a question. */
export interface MessageOptions<Answer = void> {
  title?: string;
  /** The label of an alert's button. */
  button?: string;
  /** The labels of a question's buttons, as a list or as one text with commas. The first one confirms the question. */
  buttons?: string[] | string;
  /** Names what the question is about, such as the item that will be deleted. It is shown below the text. */
  subject?: string;
  /** Replaces "%1", "%2" … in the text, the title and the labels. */
  params?: TextParameter | TextParameter[];
  /**
   * The first button does something that can't be undone. It gets a warning colour, and the second button is filled.
   */
  danger?: boolean;
  /** Also receives the answer, for callers that don't await it. */
  callback?(answer: Answer): unknown;
}

interface PromptAnswer {
  buttonIndex: number;
  /** The text that the user has typed. */
  input1: string;
}

interface PromptOptions extends MessageOptions<PromptAnswer> {
  /** The text that is in the field at first. */
  field?: string;
  /** Hides what is typed. The browser offers to remember a "password", but never a "lockWord". */
  secret?: 'password' | 'lockWord';
}

/** A message or question, in the user's language. */
export interface MessageDialog {
  text: string;
  title: string;
  buttons: string[];
  danger: boolean;
  /** The text in the field. If it is undefined, the dialog has no field. */
  field?: string;
  secret: PromptOptions['secret'];
  answer(buttonIndex: number, input: string): void;
}

/** A short notice that disappears by itself. */
interface Toast {
  text: string;
  position: 'top' | 'bottom';
  offset: number;
  /** Buttons beside the text, such as "Undo". */
  commands: Command[];
}

const DURATION = { short: 2000, long: 4000 };

/** The first dialog is on the screen. The others follow one after the other. */
const dialogQueue = signal<MessageDialog[]>([]);
const toast = signal<Toast | undefined>(undefined);
let toastTimer: ReturnType<typeof setTimeout> | undefined;

/** Converts the labels of buttons to a list. They may be one text with commas, such as "Delete,Keep". */
const toLabels = (buttons: string[] | string = ['OK', 'Cancel']) =>
  typeof buttons === 'string' ? buttons.split(',') : buttons;

type DialogOptions = Omit<PromptOptions, 'callback'>;

/**
 * Adds a message or question to the queue of dialogs, and waits until the user has answered it. With `hasField`, the
 * user can also type a text.
 */
function ask(text: string, buttons: string[], options: DialogOptions, hasField = false): Promise<PromptAnswer> {
  const translateText = (untranslated = '') => translate(untranslated, options.params);
  return new Promise((resolve) => {
    const dialog: MessageDialog = {
      text: [translateText(text), options.subject].filter(Boolean).join('\n\n'),
      title: translateText(options.title),
      buttons: buttons.map(translateText),
      danger: options.danger ?? false,
      field: hasField ? (options.field ?? '') : undefined,
      secret: options.secret,
      answer(buttonIndex, typedText) {
        dialogQueue.value = dialogQueue.value.filter((other) => other !== dialog);
        resolve({ buttonIndex, input1: typedText });
      },
    };
    dialogQueue.value = [...dialogQueue.peek(), dialog];
  });
}

/**
 * Shows messages and asks questions. All texts are translated here. The answer to a question is the number of the
 * pressed button, from 1, or 0 if the user went back:
 *
 *     if (await message.askYesNo('Delete %1?', { buttons: 'Delete,Keep', params: name, danger: true })) …
 */
export const message = {
  /** Resolves when the user has closed the message. */
  async alert(text: string, options: MessageOptions = {}): Promise<true> {
    await ask(text, [options.button ?? 'OK'], options);
    options.callback?.();
    return true;
  },

  async confirm(text: string, options: MessageOptions<number> = {}): Promise<number> {
    const { buttonIndex } = await ask(text, toLabels(options.buttons), options);
    options.callback?.(buttonIndex);
    return buttonIndex;
  },

  /** Returns whether the user has pressed the first button. Going back counts as "no". */
  async askYesNo(text: string, options?: MessageOptions<number>): Promise<boolean> {
    return (await message.confirm(text, options)) === 1;
  },

  /** Asks the user to type a text. */
  async prompt(text: string, options: PromptOptions = {}): Promise<PromptAnswer> {
    const hasField = true;
    const answer = await ask(text, toLabels(options.buttons), options, hasField);
    options.callback?.(answer);
    return answer;
  },

  /** Shows a notice that disappears by itself. The offset is in pixels, and a negative one moves the notice up. */
  popup(
    text: string,
    duration: keyof typeof DURATION | number = 'short',
    position: Toast['position'] = 'bottom',
    offset = -60,
    ...commands: Command[]
  ) {
    if (!text) return;
    clearTimeout(toastTimer);
    toast.value = { text: translate(text), position, offset: offset || -60, commands };
    toastTimer = setTimeout(
      () => {
        toast.value = undefined;
      },
      typeof duration === 'number' ? duration : DURATION[duration],
    );
  },

  /** Hides a notice at the top when another page opens, because it covers the title and is about the old page. */
  hideTitleToast(): void {
    if (toast.peek()?.position === 'top') toast.value = undefined;
  },

  /** The dialog on the screen. An `effect` that calls this or `currentToast` runs again when the answer changes. */
  currentDialog: (): MessageDialog | undefined => dialogQueue.value[0],
  currentToast: (): Toast | undefined => toast.value,

  isOpen: (): boolean => dialogQueue.value.length > 0,

  /** Closes the dialog on the screen without an answer, for the back button. */
  back: (): void => dialogQueue.value[0]?.answer(0, ''),

  /**
   * Closes all questions at a logout, so that the next user can't answer them. Messages stay, because they only inform.
   */
  closeAll(): void {
    for (const dialog of dialogQueue.value) if (dialog.buttons.length > 1) dialog.answer(0, '');
  },

  SMSType: (): string => getSetting('SMSInterface').value,
  SMTPType: (): string => getSetting('EmailInterface').value,
  /** Whether e-mails can be sent. If not, the app doesn't offer to write one. */
  hasEmail: (): boolean => !getSetting('EmailInterface').check('Disabled'),
};

events.on('sessionReset', message.closeAll);
