import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import { current } from '#session/current';

type Claim = Record<'type' | 'category' | 'cause' | 'raisedBy' | 'date' | 'comments', string>;

const group = 'Details';

const fromCodes = (text: string, value: keyof Claim, filter: string, column: 'ccode' | 'cdesc') =>
  ({ text, value, group, lookup: { filter, column, line: 'cdesc' } }) as const;

/** The office takes no claims from devices: the editor shows what one would ask, and stores nothing. */
export const claimForm = {
  async add(): Promise<void> {
    const answer = await dynamicModal.open<Claim>({
      title: 'Add Claim',
      item: { raisedBy: current.user.ccode },
      values: [
        fromCodes('Claim Type', 'type', 'Claim Type', 'ccode'),
        fromCodes('Category', 'category', 'Claim Category', 'cdesc'),
        fromCodes('Caused By', 'cause', 'Claim Cause', 'ccode'),
        fromCodes('Raised By', 'raisedBy', 'Payemp', 'ccode'),
        { text: 'Claim Date', value: 'date', type: 'date', group },
        { text: 'Comments', value: 'comments', group },
      ],
    });
    if (answer) await message.alert('Under Construction');
  },
};
