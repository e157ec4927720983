/** The texts of a template, without its markup. */
export function textsIn(drawn: unknown): string[] {
  if (Array.isArray(drawn)) return drawn.flatMap(textsIn);
  if (typeof drawn === 'object' && drawn && 'values' in drawn) return textsIn(drawn.values);
  return typeof drawn === 'string' ? drawn.split(/[\s\u00a0:]+/) : [];
}
