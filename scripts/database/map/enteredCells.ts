import { syncTables } from './syncTables';

const ofChecks = (...names: string[]): string[] =>
  names.flatMap((name) => Array.from({ length: 10 }, (_, place) => name.replace('?', String(place + 1))));

const words = (text: string): string[] => text.split(/\s+/);

/**
 * What nobody enters in a record: the app works it out, or the office notes it. All other cells are people's work, those
 * too that are still to come. What is deleted in a table that isn't named here stays deleted: a picture can't come back,
 * and in a message only its owner works.
 */
const noted: Readonly<Record<string, readonly string[]>> = {
  Remcost: [
    ...words(`rctype inid ddid chid payid recid rcdateiso rcestrate rcactrate rcestcost rcactcost rcprice rcautocreate
      rcviewed rctable rcstatus rcmenutype rcmenutypecode rcapplyid rcconfirmed rcactuals rccubetot rcothervol rcinstotal
      rclbstotal rckgstotal rcgrosslbs rcpackinid rcpackcube rcpackunique rclocdate rclocdateISO rcloctime rcdiary
      rcsparec rcnewproduct`),
    ...ofChecks('rcmarklocation?', 'rcmarkby?', 'rcmarkdate?', 'rcmarkdate?iso', 'rcmarktime?'),
  ],
  Diary: words(
    'inid chid did dddateiso ddkeyaction ddhours ddhoursest ddvehest ddlabest ddpostrep ddpostchanges ddnotified',
  ),
  Rating: words(`rowid inid rcid payid ddid riid racode radesc raentby rabrch radate radateiso ratime raticked rastatus
    rasort racategory ratype raassign raparent ramessagesent raguid`),
  Custcon: words('ccfullname ccfulladdress ccgeolocation countrycode ccdateiso ccexpiryiso'),
  Custinvd: words('cidseq cidratetax cidtax cidtaxrate gstcode ciddateiso'),
  Costs: words(
    'costssort costspriceratetax costspricetax costspricegstcode costspricetaxrate costsesttax coststax gstcode',
  ),
};

/** Whether a record that is deleted on one phone comes back with what was entered on another. */
export const keepsWork = (table: string): boolean => Object.hasOwn(noted, table);

export function isEntered(table: string, column: string): boolean {
  const { ignore, unique } = syncTables[table]!;
  return !['lastupdated', unique, ...ignore, ...(noted[table] ?? [])].includes(column);
}
