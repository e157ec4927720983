import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a list to select from opens and searches fast with 20,000 entries', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { open, sorted, type } = await appModules.evaluate(async ({ bench, database, globalLookup, loadCodesAll }) => {
    const words = ['Sofa', 'Table', 'Lamp', 'Wardrobe', 'Mirror', 'Piano', 'Carton'];
    const createCodes = (ctype: string, length: number) =>
      Array.from({ length }, (_, index) => ({
        ctype,
        ccode: `C${index}`,
        // The numbers are in a mixed order, so that the list has to sort them.
        cdesc: `${words[index % words.length]} ${(index * 7919) % length}`,
      }));
    await database.save('Code', [...createCodes('Many', 20_000), ...createCodes('Few', 500)], { bypass: true });
    await loadCodesAll();

    const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    async function measureUntilPainted(act: () => unknown): Promise<number> {
      await waitForPaint();
      const start = performance.now();
      act();
      await waitForPaint();
      return performance.now() - start;
    }
    async function measureLookup(kind: string, useAlpha: boolean) {
      let selection: Promise<unknown> | undefined;
      const open = await measureUntilPainted(() => {
        selection = globalLookup.pick({ kind, useAlpha });
      });
      if (!document.querySelector('.lookup .row')) throw new Error('The rows were not there in time.');
      const searchField = document.querySelector('.lookup input') as HTMLInputElement;
      const type = await measureUntilPainted(() => {
        searchField.value = 'w';
        searchField.dispatchEvent(new Event('input'));
      });
      dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
      await selection;
      return { open, type };
    }
    const compareSizes = (step: 'open' | 'type', useAlpha = false) =>
      bench.compare(11, {
        '20,000': async () => (await measureLookup('Many', useAlpha))[step],
        '500 codes': async () => (await measureLookup('Few', useAlpha))[step],
      });
    return {
      open: await compareSizes('open'),
      sorted: await compareSizes('open', true),
      type: await compareSizes('type'),
    };
  });
  reportRatio('A lookup opens', open, 2);
  reportRatio('A sorted lookup opens', sorted, 2);
  reportRatio('A lookup follows a typed letter', type, 2);
});
