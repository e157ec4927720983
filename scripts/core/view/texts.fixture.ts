/** The texts of a template, without its markup. */
export function textsOf(drawn: unknown): string[] {
  if (Array.isArray(drawn)) return drawn.flatMap(textsOf);
  if (typeof drawn === 'object' && drawn && 'values' in drawn) return textsOf(drawn.values);
  return typeof drawn === 'string' ? drawn.split(/[\s\u00a0:]+/) : [];
}
