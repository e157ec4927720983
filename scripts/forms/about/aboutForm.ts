import { device } from '#device/device';
import { code } from '#records/codes/code';
import { createState, current } from '#session/current';

const state = createState({ version: '', company: '' });

/** The page "About". It shows the user, the version of the app and the branch of the company. */
export const aboutForm = {
  state,
  async init(): Promise<void> {
    state.version = await device.version();
  },
  async show(): Promise<void> {
    state.company = '';
    state.company = (await code.getCodeDesc('Branch', current.user.cbranch)) ?? '';
  },
};
