/** Returns the words that a template shows, without its markup. */
export function textsIn(template: unknown): string[] {
  if (Array.isArray(template)) return template.flatMap(textsIn);
  if (typeof template === 'object' && template && 'values' in template) return textsIn(template.values);
  return typeof template === 'string' ? template.split(/[\s\u00a0:]+/) : [];
}
