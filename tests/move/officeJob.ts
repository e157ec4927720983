import type { Page } from '@playwright/test';
import { expect, type Office } from '../support/phone';
import { readPdfPages } from '../support/readPdf';

/** One job as it stands in the office's books. */
export async function officeJob(office: Office, customer: string) {
  const jobs = (await office.readRows('Removal')).filter(({ rlast }) => rlast === customer);
  const rpidnumber = jobs[0]?.rnumber ?? '';
  const rows = async (table: string) => (await office.readRows(table)).filter((row) => row.rpidnumber === rpidnumber);
  return {
    numbers: jobs.map(({ rnumber }) => rnumber),

    /** The tables with rows left under the number that the job had before the office named it: the lists don't see them. */
    async tablesWithOldNumber(): Promise<string[]> {
      const tables = ['Custcon', 'Reminvent', 'Remcost', 'Custinvh', 'Custinvd', 'Diary', 'Rating', 'File'];
      const held = await Promise.all(tables.map(office.readRows));
      return tables.filter((_, place) => held[place]!.some((row) => /^999\d{3}$/.test(row.rpidnumber ?? '')));
    },

    /** These columns of the job's rows, a sorted line for each row that has any of them filled. */
    listRows: async (table: string, ...columns: string[]): Promise<string[]> =>
      (await rows(table))
        .map((row) => columns.flatMap((column) => row[column] || []).join(', '))
        .filter(Boolean)
        .sort(),

    /** A day's questionnaire stands under no job, so all of a type are read. */
    answers: async (type: string) =>
      (await office.readRows('Rating'))
        .filter(({ ratype, raanswer }) => ratype === type && raanswer)
        .sort((one, other) => Number(one.rasort) - Number(other.rasort))
        .map(({ raanswer }) => raanswer),

    /** The inventory line that each photo hangs on. */
    async itemsWithPhoto(): Promise<string[]> {
      const lines = await rows('Reminvent');
      return (await rows('File'))
        .flatMap(({ fimref }) => lines.filter(({ riid }) => riid === fimref))
        .map(({ rcactuals, rcdesc }) => `${rcactuals}, ${rcdesc}`)
        .sort();
    },

    /** What the one PDF of this title says, and how many pictures it has. */
    async readDocument(title: string, beside: Page) {
      const filed = (await office.readRows('File')).filter(({ fidesc }) => fidesc === title);
      expect(filed, title).toHaveLength(1);
      const pages = await readPdfPages(beside, filed[0]!.fidata!);
      return {
        text: pages.map(({ text }) => text).join(' '),
        pictures: pages.reduce((sum, { pictures }) => sum + pictures, 0),
      };
    },

    /** Puts a visit into Karim's diary for today, with a line for his hours. */
    async addDiaryEntry(work: 'Uplift' | 'Delivery', ddtime: string, ddcomment: string): Promise<void> {
      const [ddid, ddtype] = work === 'Uplift' ? ['3901', 'UPLIFT'] : ['3902', 'DELIVER'];
      await office.editRow('Diary', {
        ddid,
        rpidnumber,
        ddtype,
        dddesc: work,
        ddkeyaction: work,
        ddcomment,
        dddiary: 'O',
        ddbranch: 'HAL',
        dddate: '@0',
        dddateiso: '@0',
        ddtime,
        ddassigned: 'KB',
        ddlabact: 'KB',
      });
      await office.editRow('Remcost', {
        ddid,
        rpidnumber,
        rctype: 'Labour',
        inid: '502',
        payid: '105',
        rcno: 'Karim Bell',
        rcdesc: 'Karim Bell',
        rcdate: '@0',
        rcdateiso: '@0',
        rcstart: ddtime,
      });
    },
  };
}
