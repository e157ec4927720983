import { signal } from '@preact/signals-core';
import { getSetting } from '#session/codes';
import { events } from '#session/events';
import { type TextParameter, translate } from '#session/language/translation';
import type { Command } from '../controls/commands';

export interface MessageOptions<Answer = void> {
  title?: string;
  /** The label of an alert's button. */
  button?: string;
  /** The labels of a question's buttons, as a list or as one text with commas. The first one confirms the question. */
  buttons?: string[] | string;
  /** Names what the question is about, such as the item that will be deleted. Shown below the text, untranslated. */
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
  /**
   * Hides what is typed. The browser offers to remember a "password", but never a "lockWord", with which the crew
   * unlocks a device that a customer has used.
   */
  secret?: 'password' | 'lockWord';
}

/** A message or question, in the user's language. */
export interface MessageDialog {
  text: string;
  title: string;
  buttons: string[];
  danger: boolean;
  /** Undefined if the dialog has no field. */
  field?: string;
  secret: PromptOptions['secret'];
  answer(buttonIndex: number, input: string): void;
}

interface Toast {
  text: string;
  position: 'top' | 'bottom';
  offset: number;
  /** Buttons beside the text, such as "Undo". */
  commands: Command[];
}

const DURATION = { short: 2000, long: 4000 };

/** The first dialog is on the screen. */
const dialogQueue = signal<MessageDialog[]>([]);
const toast = signal<Toast | undefined>(undefined);
let toastTimer: ReturnType<typeof setTimeout> | undefined;

const toLabels = (buttons: string[] | string = ['OK', 'Cancel']) =>
  typeof buttons === 'string' ? buttons.split(',') : buttons;

type DialogOptions = Omit<PromptOptions, 'callback'>;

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
 * All texts are translated here. The answer to a question is the number of the pressed button, from 1, or 0 if the user
 * went back:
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

  /** Returns whether the user has pressed the first button. */
  async askYesNo(text: string, options?: MessageOptions<number>): Promise<boolean> {
    return (await message.confirm(text, options)) === 1;
  },

  async prompt(text: string, options: PromptOptions = {}): Promise<PromptAnswer> {
    const hasField = true;
    const answer = await ask(text, toLabels(options.buttons), options, hasField);
    options.callback?.(answer);
    return answer;
  },

  /** The offset is in pixels. A negative one moves the notice up, and 0 counts as the default. */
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

  /** For a new page, because a notice at the top covers the title and is about the old page. */
  hideTitleToast(): void {
    if (toast.peek()?.position === 'top') toast.value = undefined;
  },

  /** An `effect` that calls `currentDialog`, `currentToast` or `isOpen` runs again when the result changes. */
  currentDialog: (): MessageDialog | undefined => dialogQueue.value[0],
  currentToast: (): Toast | undefined => toast.value,

  isOpen: (): boolean => dialogQueue.value.length > 0,

  back: (): void => dialogQueue.value[0]?.answer(0, ''),

  /** For a logout, so that the next user can't answer the questions. Messages stay, because they only inform. */
  closeAll(): void {
    for (const dialog of dialogQueue.value) if (dialog.buttons.length > 1) dialog.answer(0, '');
  },

  /** What sends text messages: "Quillcast" (a service of the server), "Device" (an app of the device) or "Disabled". */
  SMSType: (): string => getSetting('SMSInterface').value,
  /** What sends e-mails: "Brantlow" (the server), "Device" (an app of the device) or "Disabled". */
  SMTPType: (): string => getSetting('EmailInterface').value,
  hasEmail: (): boolean => !getSetting('EmailInterface').check('Disabled'),
};

events.on('sessionReset', message.closeAll);
