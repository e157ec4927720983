import { sharedCells } from '#records/diary/sharedCells';
import { noteColumns } from '#records/items/takeOver';
import { joinLines } from '#values/text/lines';
import { addedNotes } from '#values/text/notes';

/** What a cell says with the changes of two people, who both knew what was there before. */
export type Join = (before: string, own: string, theirs: string) => string;

/** The cells to which several people add. */
const joins: Readonly<Record<string, Readonly<Record<string, Join>>>> = {
  Diary: sharedCells,
  Removal: { rsmspecial: joinLines, rsmcomments: joinLines },
  Remcost: Object.fromEntries(
    noteColumns.map((column): [string, Join] => [column, (before, own, theirs) => addedNotes(own, theirs, [before])]),
  ),
};

export const joinOf = (table: string, column: string): Join | undefined => joins[table]?.[column];
