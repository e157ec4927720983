import { remcost } from '#records/items/remcost';
import { sendAllMessages } from './messages';
import type { Review } from './review';

/** Finishes the menu's pending task if the review is complete, and answers whether it is. A customer's is no task. */
export async function finishTaskIfComplete(review: Review): Promise<boolean> {
  const { isComplete, isJob, options } = review;
  if (isComplete && !options.type.startsWith('Client')) await remcost.finishPendingTask(isJob ? 'Jobs' : undefined);
  return isComplete;
}

/**
 * For a review that is left or handed in: its task is finished, or forgotten where it is incomplete, and its messages set
 * off. The task is settled before the first wait, because the page that opens next starts its own.
 */
export async function testComplete(review: Review): Promise<void> {
  const task = review.isComplete ? finishTaskIfComplete(review) : remcost.clearPendingTask();
  void sendAllMessages(review);
  await task;
}
