import { digest } from '#values/text/digest';

/**
 * The hash tells whether a document has changed. The time of printing doesn't count, nor does the job number, because a
 * new job gets its final number later.
 *
 * White space in the templates does count. So if a developer indents the template of a report differently, its
 * signatures aren't valid any more, and customers have to sign again.
 */
export async function hashDocument(body: Element): Promise<string> {
  const copy = body.cloneNode(true) as Element;
  // The field with the number of the job contains a `data` element.
  for (const element of copy.querySelectorAll('time, .reportField:has(data)')) element.remove();
  const pictures = [...copy.querySelectorAll('img')].map((picture) => picture.getAttribute('src'));
  return (await digest([copy.textContent, ...pictures].join('\n'))).slice(0, 16);
}
