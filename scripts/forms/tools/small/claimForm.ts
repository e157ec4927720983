/*
 * Opens a dialog with the fields of a claim, with the current user's code already entered as the
 * person who raised it, and then shows only a notice.
 */
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import { current } from '#session/current';

type Claim = Record<'type' | 'category' | 'cause' | 'raisedBy' | 'date' | 'comments', string>;

const group = 'Details';

/**
 * `keyof Claim` makes the compiler reject a property that the answer doesn't have. `column`
 * selects the code or the description of an entry, while `line` is the description in both cases.
 */
const createCodeField = (label: string, property: keyof Claim, kind: string, column: 'ccode' | 'cdesc') =>
  ({ text: label, value: property, group, lookup: { filter: kind, column, line: 'cdesc' } }) as const;

/** This page is only a preview: the form saves nothing, because the server doesn't accept claims from devices yet. */
export const claimForm = {
  async add(): Promise<void> {
    const answer = await dynamicModal.open<Claim>({
      title: 'Add Claim',
      item: { raisedBy: current.user.ccode },
      values: [
        createCodeField('Claim Type', 'type', 'Claim Type', 'ccode'),
        createCodeField('Category', 'category', 'Claim Category', 'cdesc'),
        createCodeField('Caused By', 'cause', 'Claim Cause', 'ccode'),
        createCodeField('Raised By', 'raisedBy', 'Payemp', 'ccode'), // "Payemp" are the employees
        { text: 'Claim Date', value: 'date', type: 'date', group },
        { text: 'Comments', value: 'comments', group },
      ],
    });
    // A dialog that ends without an answer shows no notice.
    if (answer) await message.alert('Under Construction');
  },
};
