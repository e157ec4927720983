import type { Page } from '@playwright/test';
import { expect, type Office } from '../support/phone';
import { readPdfPages } from '../support/readPdf';

export async function officeJob(office: Office, customer: string) {
  const jobs = (await office.readRows('Removal')).filter(({ rlast }) => rlast === customer);
  const rpidnumber = jobs[0]?.rnumber ?? '';
  const readRowsOfJob = async (table: string) =>
    (await office.readRows(table)).filter((row) => row.rpidnumber === rpidnumber);
  return {
    /** There should be only one. */
    numbers: jobs.map(({ rnumber }) => rnumber),

    /** There should be none, because the other functions don't find rows with a temporary job number ("999999"). */
    async tablesWithOldNumber(): Promise<string[]> {
      const tables = ['Custcon', 'Reminvent', 'Remcost', 'Custinvh', 'Custinvd', 'Diary', 'Rating', 'File'];
      const rowsOfTables = await Promise.all(tables.map(office.readRows));
      return tables.filter((_, index) => rowsOfTables[index]!.some((row) => /^999\d{3}$/.test(row.rpidnumber ?? '')));
    },

    /** Returns texts such as "101, Bedroom". Leaves out empty values, and rows without any. */
    listRows: async (table: string, ...columns: string[]): Promise<string[]> =>
      (await readRowsOfJob(table))
        .map((row) => columns.flatMap((column) => row[column] || []).join(', '))
        .filter(Boolean)
        .sort(),

    /** In the order of the questions. Answers of all jobs are used, because those about a day belong to no job. */
    answers: async (type: string) =>
      (await office.readRows('Rating'))
        .filter(({ ratype, raanswer }) => ratype === type && raanswer)
        .sort((a, b) => Number(a.rasort) - Number(b.rasort))
        .map(({ raanswer }) => raanswer),

    /** For example "A, Dining table". "A" is a packed item, and "E" an estimated one. */
    async itemsWithPhoto(): Promise<string[]> {
      const items = await readRowsOfJob('Reminvent');
      return (await readRowsOfJob('File'))
        .flatMap(({ fimref: itemKey }) => items.filter(({ riid }) => riid === itemKey))
        .map(({ rcactuals, rcdesc }) => `${rcactuals}, ${rcdesc}`)
        .sort();
    },

    async readDocument(title: string, appPage: Page) {
      const documents = (await office.readRows('File')).filter(({ fidesc }) => fidesc === title);
      expect(documents, title).toHaveLength(1);
      const pages = await readPdfPages(appPage, documents[0]!.fidata!);
      return {
        text: pages.map(({ text }) => text).join(' '),
        pictures: pages.reduce((sum, { pictures }) => sum + pictures, 0),
      };
    },

    /** The entry is for Karim Bell today, and has a line for the working time. */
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
