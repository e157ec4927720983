import { device } from '#device/device';
import { code } from '#records/codes/code';
import { createState, current } from '#session/current';

const state = createState({ version: '', company: '' });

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
