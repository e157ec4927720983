import { expect, test, vi } from 'vitest';
import { message } from './message';

test('questions are shown one after the other, and each receives its own answer', async () => {
  const deleteAnswer = message.confirm('Delete %1?', { title: '%1', buttons: 'Yes,%2', params: ['Sofa', 'No'] });
  const nameAnswer = message.prompt('Name', { field: 'Lamp' });
  expect(message.currentDialog()).toMatchObject({ text: 'Delete Sofa?', title: 'Sofa', buttons: ['Yes', 'No'] });
  message.currentDialog()?.answer(2, '');
  expect(await deleteAnswer).toBe(2);
  expect(message.currentDialog()).toMatchObject({ text: 'Name', field: 'Lamp', buttons: ['OK', 'Cancel'] });
  message.currentDialog()?.answer(1, 'Chair');
  expect(await nameAnswer).toEqual({ buttonIndex: 1, input1: 'Chair' });
});

test('the back button closes any dialog, and counts neither as the first nor as the second button', async () => {
  const confirmAnswer = message.confirm('Delete?');
  const alertAnswer = message.alert('', { title: 'Empty' });
  message.back();
  expect(await confirmAnswer).toBe(0);
  message.back();
  const yesNoAnswer = message.askYesNo('Send?');
  message.back();
  expect([await alertAnswer, await yesNoAnswer, message.isOpen()]).toEqual([true, false, false]);
});

test('a notice is shown for its full time, even if it has replaced another notice', () => {
  vi.useFakeTimers();
  message.popup('Saved');
  vi.advanceTimersByTime(1500);
  message.popup('Deleted');
  vi.advanceTimersByTime(1500);
  expect(message.currentToast()?.text).toBe('Deleted');
  vi.useRealTimers();
});
