/*
 * Checks that after an offline answer the dialog's text is the remark alone, without the failure
 * text, and is undefined without a remark.
 */
import { expect, test } from 'vitest';
import { newAnswer } from '#core/sync/engine/answer';
import { message } from '#core/view/layers/message';
import { KEPT, SAVE_FAILED, tellFailure } from './objectRequests';

test.each([
  [KEPT, KEPT],
  [undefined, undefined],
])('without a network, a change with the remark %j says %j', (remark, text) => {
  tellFailure(newAnswer({ outcome: 'offline' }), SAVE_FAILED, remark);
  expect(message.dialog()?.text).toBe(text);
  message.back();
});
