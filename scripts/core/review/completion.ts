import { remcost } from '#records/items/remcost';
import { sendAllMessages } from './messages';
import type { Review } from './review';

/**
 * If all questions of a review are answered, marks the daily task that has opened the review as finished. Reviews by
 * the customer aren't tasks. Returns whether the review is complete.
 */
export async function finishTaskIfComplete(review: Review): Promise<boolean> {
  const { isComplete, isJob, options } = review;
  if (isComplete && !options.type.startsWith('Client')) await remcost.finishPendingTask(isJob ? 'Jobs' : undefined);
  return isComplete;
}

/**
 * Is called when the user leaves or submits a review. If all questions are answered, finishes the daily task that has
 * opened the review. Also sends the messages that the office wants for some answers.
 */
export async function testComplete(review: Review): Promise<void> {
  // Change the task before the first `await`, because the page that opens next starts another task.
  const taskChange = review.isComplete ? finishTaskIfComplete(review) : remcost.clearPendingTask();
  void sendAllMessages(review);
  await taskChange;
}
