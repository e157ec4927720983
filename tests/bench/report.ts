/** Prints our way beside the bare way, so that the ratio holds on any machine. */
export function report(what: string, ours: number, bare: number, most: number): void {
  const ratio = ours / bare;
  const verdict = ratio <= most ? 'good' : `above ${most}`;
  console.log(
    `${what.padEnd(44)} ours ${ours.toFixed(0).padStart(6)} ms   bare ${bare.toFixed(0).padStart(6)} ms   ${ratio.toFixed(2)} times, ${verdict}`,
  );
}

export const median = (times: number[]): number => times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;
