import { test } from '../onDisk';
import { reportRatio } from '../report';

test('a tap that counts a material is as fast among 1,000 materials as among 20', async ({ phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const times = await appModules.evaluate(async ({ bench, navigate, remcost, setCurrentRemoval }) => {
    const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const findCountButton = () => document.querySelector<HTMLElement>('button.materialsCount');

    async function measureTapAmong(count: number, rpidnumber: string): Promise<number> {
      const line = { rpidnumber, rctype: 'Packing', rcest: '2', rcprice: '6.40', rcactrate: '3.20' };
      const lines = Array.from({ length: count }, (_, index) => ({ ...line, rcdesc: `Carton ${index}` }));
      await remcost.save(lines, { bypass: true });
      await setCurrentRemoval(rpidnumber);
      await navigate.toPage(`materials.html?isJob=true&count=${count}`);
      while (!findCountButton()) await waitForPaint();
      const tap = async () => {
        await waitForPaint();
        return bench.measureTime(() => {
          findCountButton()?.click();
          return waitForPaint();
        });
      };
      return (await bench.compare(31, { tap })).tap;
    }
    return { long: await measureTapAmong(1000, 'R10251'), short: await measureTapAmong(20, 'R10260') };
  });
  reportRatio('A tap among 1,000 materials, and among 20', times, 2);
});
