import { digest } from '#values/text/digest';

/** Stands for every word and picture of a paper: it is another whenever one of them is. */
export async function hashDocument(body: Element): Promise<string> {
  const words = body.cloneNode(true) as Element;
  // When it was printed makes it no other paper, nor does the number that a new job gets later.
  for (const part of words.querySelectorAll('time, .reportField:has(data)')) part.remove();
  const pictures = [...words.querySelectorAll('img')].map((picture) => picture.getAttribute('src'));
  return (await digest([words.textContent, ...pictures].join('\n'))).slice(0, 16);
}
