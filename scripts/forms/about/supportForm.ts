import { startTeamViewer } from '#core/app/support';
import type { Command } from '#core/view/controls/commands';
import { createState } from '#session/current';

const state = createState({ sessionCode: '' });

const startCommand: Command = {
  text: 'Start TeamViewer',
  primary: true,
  run: () => startTeamViewer(state.sessionCode.trim()),
};

function setSessionCode(sessionCode: string): void {
  state.sessionCode = sessionCode;
}

/** The user enters a code, with which the support can see the screen of the device. */
export const supportForm = { state, startCommand, setSessionCode, hide: (): void => setSessionCode('') };
