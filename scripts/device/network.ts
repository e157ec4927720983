import { type ConnectionType, Network } from '@capacitor/network';
import { type ReadonlySignal, signal } from '@preact/signals-core';

export interface NetworkState {
  connected: boolean;
  type: ConnectionType;
}

/** The network connection as some browsers describe it. Without a type, `Network` guesses it from the speed. */
type Connection = EventTarget & { type?: string };

const state = signal<NetworkState>({ connected: globalThis.navigator?.onLine ?? true, type: 'unknown' });

/**
 * Whether the device is connected to a network, such as Wi-Fi. This doesn't mean that the internet can be reached: in a
 * hotel, for example, the user may still have to log in.
 */
export const network = {
  state: state as ReadonlySignal<NetworkState>,

  /** Keeps the state up to date from now on. */
  async watch(): Promise<void> {
    const updateState = ({ connected, connectionType }: { connected: boolean; connectionType: ConnectionType }) => {
      const { value } = state;
      const hasChanged = connected !== value.connected || connectionType !== value.type;
      if (hasChanged) state.value = { connected, type: connectionType };
    };
    const readState = async () => updateState(await Network.getStatus());
    await Network.addListener('networkStatusChange', updateState);
    // A phone may change from mobile data to Wi-Fi without being offline in between. Only the connection reports that.
    const { connection } = navigator as { connection?: Connection };
    if (connection?.type) connection.addEventListener('change', readState);
    await readState();
  },
};
