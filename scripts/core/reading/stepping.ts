/** The id before or after one within its group; at the group's end it stays. From outside, a step leads to the very last. */
export function stepped(groups: readonly (readonly number[])[], id: number, step: 1 | -1): number {
  const own = groups.find((group) => group.includes(id));
  if (own) return own[own.indexOf(id) + step] ?? id;
  const last = groups.at(-1) ?? [];
  return (step < 0 || last.length > 1 ? last.at(-1) : undefined) ?? id;
}
