/*
 * Runs three small modals through the stack and checks which are open or hidden and, through
 * `told`, in what order their `shown` and `closed` run. They are defined once, while the stack and
 * `told` start empty in each test.
 */
import { html } from 'lit';
import { beforeEach, expect, test } from 'vitest';
import { modals, openModals } from './modals';

let told: string[] = [];

for (const id of ['editor', 'lookup', 'keypad']) {
  modals.define(id, () => ({ title: id, content: html`` }), {
    shown: () => told.push(`${id} on top`),
    closed: () => told.push(`${id} closed`),
  });
}

beforeEach(() => {
  // This comes before `told` is emptied, because closing runs callbacks that write to it.
  modals.closeAll();
  told = [];
});

const seen = () => openModals().map(({ id, hidden }) => (hidden ? `(${id})` : id));

test('what closes gives way to the one beneath, whoever closes it', () => {
  modals.open('#editor');
  modals.open('#lookup');
  modals.open('#keypad');
  modals.back();
  expect([modals.current(), seen()]).toEqual(['lookup', ['editor', 'lookup']]);
  // The editor lies beneath, so the top stays the same and the lookup isn't told again.
  modals.close('#editor');
  expect(seen()).toEqual(['lookup']);
  modals.close();
  expect([modals.isOpen(), modals.current()]).toEqual([false, undefined]);
  expect(told).toEqual([
    'editor on top',
    'lookup on top',
    'keypad on top',
    'keypad closed',
    'lookup on top',
    'editor closed',
    'lookup closed',
  ]);
});

test('a preserved modal is out of sight until those above it have closed', () => {
  modals.open('editor');
  modals.open('lookup');
  modals.preserve('editor');
  expect(seen()).toEqual(['(editor)', 'lookup']);
  modals.close();
  expect(seen()).toEqual(['editor']);

  // The keypad isn't open, so it is put just beneath the top one and appears when that closes.
  modals.preserve('keypad');
  expect(seen()).toEqual(['(keypad)', 'editor']);
  modals.close();
  expect(seen()).toEqual(['keypad']);
});

test('the back button leaves alone what is held, until the next one opens', () => {
  modals.open('editor');
  modals.hold(true);
  modals.back();
  expect(modals.current()).toBe('editor');
  // Opening clears the hold, so `back` closes the keypad.
  modals.open('keypad');
  modals.back();
  expect(modals.current()).toBe('editor');
});

test('a lookup hands over its result once', () => {
  const results: unknown[] = [];
  modals.openLookup('lookup', (result) => results.push(result));
  modals.closeLookup('Sofa');
  // The first call has cleared the pending lookup, so "Lamp" is dropped.
  modals.closeLookup('Lamp');
  expect([results, modals.isOpen()]).toEqual([['Sofa'], false]);
});
