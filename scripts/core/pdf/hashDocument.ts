import { digest } from '#values/text/digest';

/**
 * Returns the fingerprint of a document. Two documents have the same fingerprint if their texts and pictures are the
 * same. The time of printing doesn't count, and neither does the number of the job, because a new job gets its number
 * later.
 */
export async function hashDocument(body: Element): Promise<string> {
  const copy = body.cloneNode(true) as Element;
  // The field with the number of the job contains a `data` element.
  for (const element of copy.querySelectorAll('time, .reportField:has(data)')) element.remove();
  const pictures = [...copy.querySelectorAll('img')].map((picture) => picture.getAttribute('src'));
  return (await digest([copy.textContent, ...pictures].join('\n'))).slice(0, 16);
}
