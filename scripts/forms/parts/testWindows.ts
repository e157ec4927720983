import { helpScreen } from '#core/view/layers/helpScreen';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { spinner } from '#core/view/layers/spinner';
import { lists } from '#core/view/lists/lists';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** The catalogue's dialogs, sheets and indicators. */
export const testWindows = {
  tell: (): Promise<true> => message.alert('Your job assignments have changed.', { title: 'Changes to Jobs' }),

  async askDeletion(): Promise<void> {
    const answer = await message.confirm('Delete %1?', {
      title: 'Delete Item',
      buttons: ['Delete', 'Keep'],
      params: 'Sofa, three seats',
      danger: true,
    });
    if (answer === 1) message.popup('Deleted');
  },

  notice: (): void => message.popup('Lift booked for 9:15', 'long'),

  async askPassword(): Promise<void> {
    const { buttonIndex, input1 } = await message.prompt('Password:', { title: 'Client lock', secret: true });
    if (buttonIndex === 1) await message.alert('%1 characters', { title: 'Thank you', params: input1.length });
  },

  askCondition: (): void =>
    lists.setActionSheet({
      defaultAnswers: 'Good,Scratched,Broken',
      addCancel: true,
      call: (answer) => message.popup(answer),
    }),

  /** The lock code makes sure that only this work's own stop ends the indicator. */
  work: (): Promise<unknown> => spinner.during('testPageWork', () => wait(1500)),

  async showProgress(): Promise<void> {
    modals.open('progressModal');
    for (let done = 0; done <= 10; done++) {
      spinner.progressBar(true, done, 10);
      await wait(200);
    }
    modals.close('progressModal');
  },

  showHelp: (): void => helpScreen.showHelp('Catalogue', 'Catalogue'),
};
