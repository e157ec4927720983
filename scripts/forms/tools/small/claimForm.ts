import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import { current } from '#session/current';

type Claim = Record<'type' | 'category' | 'cause' | 'raisedBy' | 'date' | 'comments', string>;

const group = 'Details';

/** Returns a field in which the user chooses a code of this kind. The claim gets its key or its description. */
const createCodeField = (text: string, value: keyof Claim, kind: string, column: 'ccode' | 'cdesc') =>
  ({ text, value, group, lookup: { filter: kind, column, line: 'cdesc' } }) as const;

/** The page for claims. It is a preview: the form stores nothing, because the office accepts no claims from devices. */
export const claimForm = {
  async add(): Promise<void> {
    const answer = await dynamicModal.open<Claim>({
      title: 'Add Claim',
      item: { raisedBy: current.user.ccode },
      values: [
        createCodeField('Claim Type', 'type', 'Claim Type', 'ccode'),
        createCodeField('Category', 'category', 'Claim Category', 'cdesc'),
        createCodeField('Caused By', 'cause', 'Claim Cause', 'ccode'),
        createCodeField('Raised By', 'raisedBy', 'Payemp', 'ccode'),
        { text: 'Claim Date', value: 'date', type: 'date', group },
        { text: 'Comments', value: 'comments', group },
      ],
    });
    if (answer) await message.alert('Under Construction');
  },
};
