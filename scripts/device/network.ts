import { type ConnectionType, Network } from '@capacitor/network';
import { type ReadonlySignal, signal } from '@preact/signals-core';

export interface NetworkState {
  connected: boolean;
  type: ConnectionType;
}

/** The network connection as some browsers describe it. Without a type, `Network` guesses it from the speed. */
type Connection = EventTarget & { type?: string };

const state = signal<NetworkState>({ connected: globalThis.navigator?.onLine ?? true, type: 'unknown' });

/** A connected device may still have no internet access: in a hotel, for example, the user may first have to log in. */
export const network = {
  state: state as ReadonlySignal<NetworkState>,

  async watch(): Promise<void> {
    const updateState = ({ connected, connectionType }: { connected: boolean; connectionType: ConnectionType }) => {
      const { value } = state;
      const hasChanged = connected !== value.connected || connectionType !== value.type;
      if (hasChanged) state.value = { connected, type: connectionType };
    };
    const readState = async () => updateState(await Network.getStatus());
    await Network.addListener('networkStatusChange', updateState);
    // If a phone changes from mobile data to Wi-Fi without being offline in between, only `connection` reports this.
    const { connection } = navigator as { connection?: Connection };
    if (connection?.type) connection.addEventListener('change', readState);
    await readState();
  },
};
