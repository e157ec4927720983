import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('photos', async ({ page, phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { opened, stored } = await appModules.evaluate(
    async ({ bench, database, media, navigate, setCurrentRemoval, shrinkToJpeg }) => {
      const canvas = bench.createDetailedPicture();
      const large = await new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!), 'image/jpeg', 0.9));
      const photo = (rpidnumber: string, url: string) => ({
        rpidnumber,
        fiencoding: 'image/jpeg',
        fidata: url.split(',')[1],
      });
      const small = await media.resizeImage(1024, canvas.toDataURL('image/jpeg'));
      for (let count = 0; count < 520; count++) {
        await database.save('File', photo(count < 20 ? 'R10251' : 'R10234', small), { bypass: true });
      }

      const open = (job: string) => async () => {
        await navigate.toPage('home.html');
        await setCurrentRemoval(job);
        // After a change the list of files is read anew.
        await database.qp({ query: 'DELETE FROM File WHERE tableID = -1' });
        return bench.measureTime(async () => {
          await navigate.toPage('files.html?isJob=true');
          while (!document.querySelector('.storedPicture[src]')) await new Promise(requestAnimationFrame);
        });
      };
      const bare = async () => {
        const target = Object.assign(document.createElement('canvas'), { width: 1024, height: 768 });
        target.getContext('2d')!.drawImage(await createImageBitmap(large), 0, 0, 1024, 768);
        target.toDataURL('image/jpeg', 0.85);
      };
      const ours = async () => database.save('File', photo('R1', await shrinkToJpeg(large, 1024)));
      return {
        stored: await bench.compare(7, { ours: () => bench.measureTime(ours), bare: () => bench.measureTime(bare) }),
        opened: await bench.compare(7, { few: open('R10251'), many: open('R10234') }),
      };
    },
  );
  reportRatio('The files of a job with 500 photos, and with 20', { many: opened.many, few: opened.few }, 2);
  reportValue('Photos read of the 500', await page.locator('.storedPicture[src]').count(), 12, 'photos');
  reportRatio('A photo of 12 megapixels is shrunk and stored', stored, 1.5);
});
