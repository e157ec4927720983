import { type MessageOptions, message } from '#core/view/layers/message';

/**
 * What `read` finds, once the user has agreed to it; it is read again after his answer. What has come in meanwhile, and
 * changes the question, is asked about anew. Without a question there is nothing to agree to.
 */
export async function agreed<T>(
  read: () => Promise<T>,
  questionOf: (found: T) => string,
  options: MessageOptions<number>,
): Promise<T | undefined> {
  let asked = '';
  while (true) {
    const found = await read();
    const question = questionOf(found);
    if (!question) return undefined;
    if (question === asked) return found;
    if (!(await message.agrees(question, options))) return undefined;
    asked = question;
  }
}
