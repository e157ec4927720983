import { parse } from '#database/map/parse';
import { joinDebriefs, joinNames, joinStatus } from '#records/diary/entryJoins';
import { joinLines } from '#values/text/lines';
import { addedNotes } from '#values/text/notes';

/** What a cell says with the changes of two people, who both knew what was there before. */
export type Join = (before: string, own: string, theirs: string) => string;

/** By the words of the data map: the cells to which several people add. */
const joins: Readonly<Record<string, Join | undefined>> = {
  names: joinNames,
  status: joinStatus,
  debrief: joinDebriefs,
  lines: joinLines,
  notes: (before, own, theirs) => addedNotes(own, theirs, [before]),
};

export const joinOf = (column: string): Join | undefined => joins[parse.map.traits[column.toLowerCase()]?.joined ?? ''];
