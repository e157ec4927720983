/*
 * Opens dialogs through `modals.show`, closes them in different ways, and compares the titles
 * still open and the answers that the promises give. The tests share one module-wide stack, so
 * each has to leave it empty for the next.
 */
import { html } from 'lit';
import { expect, test } from 'vitest';
import { setCurrentDefaults } from '#session/current';
import { message } from './message';
import { getOpenModals, modals } from './modals';

const getOpenTitles = () => getOpenModals().map(({ draw }) => draw().title);

function openDialog(title: string, back?: () => void) {
  const dialog = { close: (_answer?: string) => {} };
  const answer = modals.show<string>((close) => {
    dialog.close = close;
    return { title, content: html``, onBack: back };
  });
  // A dialog only receives its `close` when it is drawn.
  return { answer, close: (text: string) => [getOpenTitles(), dialog.close(text)] };
}

test('each dialog returns its own answer, and closing one leaves the others open', async () => {
  const [editor, lookup, keypad] = [openDialog('editor'), openDialog('lookup'), openDialog('keypad')];
  // The keypad is on top and has no `onBack`, so it closes without an answer and its promise gives
  // undefined.
  modals.back();
  editor.close('saved');
  expect(getOpenTitles()).toEqual(['lookup']);
  lookup.close('Cancel');
  expect(await Promise.all([editor.answer, lookup.answer, keypad.answer])).toEqual(['saved', 'Cancel', undefined]);
});

test('a dialog can ignore the back button, but a logout closes every dialog and question', async () => {
  // The empty `onBack` runs instead of closing, so going back leaves this dialog open.
  const progress = openDialog('progress', () => {});
  const question = message.confirm('Delete?');
  modals.back();
  expect(getOpenTitles()).toEqual(['progress']);
  setCurrentDefaults();
  expect([await progress.answer, await question, modals.isOpen()]).toEqual([undefined, 0, false]);
});
