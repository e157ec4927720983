import { signal } from '@preact/signals-core';
import { getSetting } from '#session/codes';
import { events } from '#session/events';
import { type TextParameter, translate } from '#session/language/translation';
import type { Command } from '../controls/commands';

export interface MessageOptions<Answer = void> {
  title?: string;
  /** The label of an alert's button. */
  button?: string;
  /** The labels of the other dialogs' buttons, the answer that goes ahead first: a list, or one text with commas. */
  buttons?: string[] | string;
  /** What it is about, such as the name of what will be deleted: it stands beneath the text. */
  subject?: string;
  /** Fills "%1", "%2" … in the text, the title and the labels. */
  params?: TextParameter | TextParameter[];
  /** The first answer can't be undone: it warns by its colour and is not the filled button. */
  danger?: boolean;
  /** Gets the answer too, where nobody waits for it. */
  callback?(answer: Answer): unknown;
}

interface PromptAnswer {
  buttonIndex: number;
  input1: string;
}

interface PromptOptions extends MessageOptions<PromptAnswer> {
  /** What stands in the field at first. */
  field?: string;
  /** Hides what is typed. The browser offers to store a password as the user's own, a lock word never. */
  secret?: 'password' | 'lockWord';
}

/** A dialog on its way to the user, in his language. */
export interface Dialog {
  text: string;
  title: string;
  buttons: string[];
  danger: boolean;
  /** The text in its field; without one, it has no field. */
  field?: string;
  secret: PromptOptions['secret'];
  answer(buttonIndex: number, input: string): void;
}

interface Toast {
  text: string;
  position: 'top' | 'bottom';
  offset: number;
  /** What the user can do about it, for as long as he sees it. */
  commands: Command[];
}

const DURATION = { short: 2000, long: 4000 };

/** One at a time, in the order in which they were asked. */
const waiting = signal<Dialog[]>([]);
const toast = signal<Toast | undefined>(undefined);
let toastTimer: ReturnType<typeof setTimeout> | undefined;

const labels = (buttons: string[] | string = ['OK', 'Cancel']) =>
  typeof buttons === 'string' ? buttons.split(',') : buttons;

type Asked = Omit<PromptOptions, 'callback'>;

function ask(text: string, buttons: string[], options: Asked, hasField: boolean): Promise<PromptAnswer> {
  const inWords = (part = '') => translate(part, options.params);
  return new Promise((resolve) => {
    const dialog: Dialog = {
      text: [inWords(text), options.subject].filter(Boolean).join('\n\n'),
      title: inWords(options.title),
      buttons: buttons.map(inWords),
      danger: options.danger ?? false,
      field: hasField ? (options.field ?? '') : undefined,
      secret: options.secret,
      answer(buttonIndex, input1) {
        waiting.value = waiting.value.filter((other) => other !== dialog);
        resolve({ buttonIndex, input1 });
      },
    };
    waiting.value = [...waiting.peek(), dialog];
  });
}

/**
 * Every message to the user and every question; the texts are translated here. The answer is the number of the pressed
 * button, counting from 1, or 0 when the user went back:
 *
 *     if (await message.agrees('Delete %1?', { buttons: 'Delete,Keep', params: name, danger: true })) …
 */
export const message = {
  /** Comes back when the user has read it. */
  async alert(text: string, options: MessageOptions = {}): Promise<true> {
    await ask(text, [options.button ?? 'OK'], options, false);
    options.callback?.();
    return true;
  },

  async confirm(text: string, options: MessageOptions<number> = {}): Promise<number> {
    const { buttonIndex } = await ask(text, labels(options.buttons), options, false);
    options.callback?.(buttonIndex);
    return buttonIndex;
  },

  /** Whether the user pressed the first button, for a question where every other way out means no. */
  async askYesNo(text: string, options?: MessageOptions<number>): Promise<boolean> {
    return (await message.confirm(text, options)) === 1;
  },

  async prompt(text: string, options: PromptOptions = {}): Promise<PromptAnswer> {
    const answer = await ask(text, labels(options.buttons), options, true);
    options.callback?.(answer);
    return answer;
  },

  /** A short notice that goes by itself. The offset is in pixels from its position: above it when negative. */
  popup(
    text: string,
    duration: keyof typeof DURATION | number = 'short',
    position: Toast['position'] = 'bottom',
    offset = -60,
    ...offers: Command[]
  ) {
    if (!text) return;
    clearTimeout(toastTimer);
    toast.value = { text: translate(text), position, offset: offset || -60, commands: offers };
    toastTimer = setTimeout(
      () => {
        toast.value = undefined;
      },
      typeof duration === 'number' ? duration : DURATION[duration],
    );
  },

  /** What stands over a page's title is about that page. */
  hideTitleToast(): void {
    if (toast.peek()?.position === 'top') toast.value = undefined;
  },

  /** What is on screen now. Read inside an `effect`, they follow. */
  currentDialog: (): Dialog | undefined => waiting.value[0],
  currentToast: (): Toast | undefined => toast.value,

  isOpen: (): boolean => waiting.value.length > 0,

  /** The back button's way out of a question. */
  back: (): void => waiting.value[0]?.answer(0, ''),

  /** No question may be answered by the next user. */
  closeAll(): void {
    for (const dialog of waiting.value) if (dialog.buttons.length > 1) dialog.answer(0, '');
  },

  SMSType: (): string => getSetting('SMSInterface').value,
  SMTPType: (): string => getSetting('EmailInterface').value,
  /** What can't be sent is not to be written either. */
  hasEmail: (): boolean => !getSetting('EmailInterface').check('Disabled'),
};

events.on('sessionReset', message.closeAll);
