import { test } from '../onDisk';
import { reportRatio, reportValue } from '../report';

test('the page with 500 photos of a job opens fast, and a new photo is stored fast', async ({ page, phone }) => {
  await phone.startWork();
  const appModules = await phone.appModules();
  const { opened, stored } = await appModules.evaluate(
    async ({ bench, database, media, navigate, setCurrentRemoval, shrinkToJpeg }) => {
      const canvas = bench.createDetailedPicture();
      const largePhoto = await new Promise<Blob>((resolve) =>
        canvas.toBlob((blob) => resolve(blob!), 'image/jpeg', 0.9),
      );
      const createFile = (rpidnumber: string, url: string) => ({
        rpidnumber,
        fiencoding: 'image/jpeg',
        fidata: url.split(',')[1],
      });
      const smallPhoto = await media.resizeImage(1024, canvas.toDataURL('image/jpeg'));
      for (let count = 0; count < 520; count++) {
        const job = count < 20 ? 'R10251' : 'R10234';
        await database.save('File', createFile(job, smallPhoto), { bypass: true });
      }

      const measureFilesPage = (job: string) => async () => {
        await navigate.toPage('home.html');
        await setCurrentRemoval(job);
        // This deletes nothing, but after a change of the table, the app reads the list of files again.
        await database.qp({ query: 'DELETE FROM File WHERE tableID = -1' });
        return bench.measureTime(async () => {
          await navigate.toPage('files.html?isJob=true');
          while (!document.querySelector('.storedPicture[src]')) await new Promise(requestAnimationFrame);
        });
      };
      const shrinkOnCanvas = async () => {
        const smallCanvas = Object.assign(document.createElement('canvas'), { width: 1024, height: 768 });
        smallCanvas.getContext('2d')!.drawImage(await createImageBitmap(largePhoto), 0, 0, 1024, 768);
        smallCanvas.toDataURL('image/jpeg', 0.85);
      };
      const shrinkAndSave = async () => database.save('File', createFile('R1', await shrinkToJpeg(largePhoto, 1024)));
      return {
        stored: await bench.compare(7, {
          ours: () => bench.measureTime(shrinkAndSave),
          bare: () => bench.measureTime(shrinkOnCanvas),
        }),
        opened: await bench.compare(7, { few: measureFilesPage('R10251'), many: measureFilesPage('R10234') }),
      };
    },
  );
  reportRatio('The files of a job with 500 photos, and with 20', { many: opened.many, few: opened.few }, 2);
  reportValue('Photos read of the 500', await page.locator('.storedPicture[src]').count(), 12, 'photos');
  reportRatio('A photo of 12 megapixels is shrunk and stored', stored, 1.5);
});
