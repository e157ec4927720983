import { html } from 'lit';
import { expect, test } from 'vitest';
import { setCurrentDefaults } from '#session/current';
import { message } from './message';
import { modals, openModals } from './modals';

function open(title: string, back?: () => void) {
  const window = { close: (_answer?: string) => {} };
  const answer = modals.show<string>((close) => {
    window.close = close;
    return { title, content: html``, onBack: back };
  });
  return { answer, close: (text: string) => [seen(), window.close(text)] };
}

const seen = () => openModals().map(({ draw }) => draw().title);

test('each window gives its own answer, and leaves the others as they were', async () => {
  const [editor, lookup, keypad] = [open('editor'), open('lookup'), open('keypad')];
  modals.back();
  editor.close('saved');
  expect(seen()).toEqual(['lookup']);
  lookup.close('Cancel');
  expect(await Promise.all([editor.answer, lookup.answer, keypad.answer])).toEqual(['saved', 'Cancel', undefined]);
});

test('a window may keep the back button to itself, but neither it nor a question outlives the logout', async () => {
  const held = open('progress', () => {});
  const question = message.confirm('Delete?');
  modals.back();
  expect(seen()).toEqual(['progress']);
  setCurrentDefaults();
  expect([await held.answer, await question, modals.isOpen()]).toEqual([undefined, 0, false]);
});
