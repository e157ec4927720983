import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a lookup over many codes', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { open, sorted, type } = await appModules.evaluate(async ({ bench, database, globalLookup, loadCodesAll }) => {
    const words = ['Sofa', 'Table', 'Lamp', 'Wardrobe', 'Mirror', 'Piano', 'Carton'];
    const codes = (ctype: string, length: number) =>
      Array.from({ length }, (_, place) => ({
        ctype,
        ccode: `C${place}`,
        cdesc: `${words[place % words.length]} ${(place * 7919) % length}`,
      }));
    await database.save('Code', [...codes('Many', 20_000), ...codes('Few', 500)], { bypass: true });
    await loadCodesAll();

    const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    async function timed(work: () => unknown): Promise<number> {
      await drawn();
      const start = performance.now();
      work();
      await drawn();
      return performance.now() - start;
    }
    async function visit(kind: string, useAlpha: boolean) {
      let answer: Promise<unknown> | undefined;
      const open = await timed(() => {
        answer = globalLookup.pick({ kind, useAlpha });
      });
      if (!document.querySelector('.lookup .row')) throw new Error('The rows were not there in time.');
      const box = document.querySelector('.lookup input') as HTMLInputElement;
      const type = await timed(() => {
        box.value = 'w';
        box.dispatchEvent(new Event('input'));
      });
      dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
      await answer;
      return { open, type };
    }
    const both = (what: 'open' | 'type', useAlpha = false) =>
      bench.compare(11, {
        '20,000': async () => (await visit('Many', useAlpha))[what],
        '500 codes': async () => (await visit('Few', useAlpha))[what],
      });
    return { open: await both('open'), sorted: await both('open', true), type: await both('type') };
  });
  reportRatio('A lookup opens', open, 2);
  reportRatio('A sorted lookup opens', sorted, 2);
  reportRatio('A lookup follows a typed letter', type, 2);
});
