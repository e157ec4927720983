import { canSync, syncTables } from './syncTables';

const ofChecks = (...names: string[]): string[] =>
  names.flatMap((name) => Array.from({ length: 10 }, (_, place) => name.replace('?', String(place + 1))));

const words = (text: string): string[] => text.split(/\s+/);

/** What is deleted there is gone for good: a picture can't come back, and nobody works in another's messages. */
const final: ReadonlySet<string> = new Set(['File', 'Chat', 'Code', 'Language', 'Event']);

/**
 * What nobody enters in a record: the app works it out, or the office notes it. All other cells are people's work, those
 * too that are still to come.
 */
const noted: Readonly<Record<string, readonly string[]>> = {
  Remcost: [
    ...words(`rctype inid ddid chid payid recid rcdateiso rcestrate rcactrate rcestcost rcactcost rcprice rcautocreate
      rcviewed rctable rcstatus rcmenutype rcmenutypecode rcapplyid rcconfirmed rcactuals rccubetot rcothervol rcinstotal
      rclbstotal rckgstotal rcgrosslbs rcpackinid rcpackcube rcpackunique rclocdate rclocdateISO rcloctime rcdiary
      rcsparec rcnewproduct`),
    ...ofChecks('rcmarklocation?', 'rcmarkby?', 'rcmarkdate?', 'rcmarkdate?iso', 'rcmarktime?'),
  ],
  Diary: words(`inid chid did dddateiso ddkeyaction ddisappt ddistask ddcancelled ddhours ddhoursest ddvehest ddlabest
    ddfadd1 ddfadd2 ddfsub ddfpost ddfaccess ddtadd1 ddtadd2 ddtsub ddtpost ddtaccess ddpostrep ddpostchanges ddnotified`),
  Rating: words(`rowid inid rcid payid ddid riid racode radesc raentby rabrch radate radateiso ratime raticked rastatus
    rasort racategory ratype raassign raparent ramessagesent raguid`),
  Custcon: words('ccfullname ccfulladdress ccgeolocation countrycode ccdateiso ccexpiryiso'),
  Custinvd: words('cidseq cidratetax cidtax cidtaxrate gstcode ciddateiso'),
  Costs: words(
    'costssort costspriceratetax costspricetax costspricegstcode costspricetaxrate costsesttax coststax gstcode',
  ),
};

/** Whether a record that is deleted on one phone comes back with what was entered on another. */
export const keepsWork = (table: string): boolean => canSync(table) && !final.has(table);

export function isEntered(table: string, column: string): boolean {
  const { ignore, unique } = syncTables[table]!;
  return !['lastupdated', unique, ...ignore, ...(noted[table] ?? [])].includes(column);
}
