import { choose } from '#core/view/layers/actionSheet';

const SIGNED = 'As it was signed';
const NEW = 'As it is now';

/** For a paper that says something else by now than what was signed. Answers nothing for a cancel. */
export async function signedOrNew(): Promise<'signed' | 'new' | undefined> {
  const chosen = await choose([SIGNED, NEW], 'This has changed since it was signed. Which paper do you want?');
  return chosen && (chosen === SIGNED ? 'signed' : 'new');
}
