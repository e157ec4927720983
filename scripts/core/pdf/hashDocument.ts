import { digest } from '#values/text/digest';

/**
 * Returns a hash of a report, by which the app recognises that nothing in the report has changed. Ignores the time of
 * printing, and the number of the job, because a new job gets its final number later.
 *
 * White space in the templates also changes the hash. So if a developer indents the template of a report differently,
 * existing signatures of this report no longer match, and customers have to sign again.
 */
export async function hashDocument(body: Element): Promise<string> {
  const copy = body.cloneNode(true) as Element;
  // The field with the number of the job contains a `data` element.
  for (const element of copy.querySelectorAll('time, .reportField:has(data)')) element.remove();
  const pictures = [...copy.querySelectorAll('img')].map((picture) => picture.getAttribute('src'));
  return (await digest([copy.textContent, ...pictures].join('\n'))).slice(0, 16);
}
