/*
 * Starts a TeamViewer session through a native plugin, with the code and token that the caller
 * supplies.
 */
import { Capacitor, registerPlugin } from '@capacitor/core';

interface TeamViewer {
  openSessionWithSessionCode(session: { code: string; token: string }): Promise<void>;
}

const teamViewer = registerPlugin<TeamViewer>('TeamViewer');

/** Lets a support person see and operate the device. */
export const remoteSupport = {
  // Registering works even without the plugin, so ask this before `open`.
  isAvailable: (): boolean => Capacitor.isPluginAvailable('TeamViewer'),
  open: (code: string, token: string): Promise<void> => teamViewer.openSessionWithSessionCode({ code, token }),
};
