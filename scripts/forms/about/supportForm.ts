import { startTeamViewer } from '#core/app/support';
import type { Command } from '#core/view/controls/commands';
import { createState } from '#session/current';

const state = createState({ sessionCode: '' });

const start: Command = {
  text: 'Start TeamViewer',
  primary: true,
  run: () => startTeamViewer(state.sessionCode.trim()),
};

function type(sessionCode: string): void {
  state.sessionCode = sessionCode;
}

export const supportForm = { state, start, type, hide: (): void => type('') };
