import { type ConnectionType, Network } from '@capacitor/network';
import { type ReadonlySignal, signal } from '@preact/signals-core';

export interface NetworkState {
  connected: boolean;
  type: ConnectionType;
}

/** Not in all browsers; some know no type, and guess one from the speed. */
type Connection = EventTarget & { type?: string };

const state = signal<NetworkState>({ connected: globalThis.navigator?.onLine ?? true, type: 'unknown' });

/** Whether the device has a network, as far as it knows: a hotel's login page counts as one. */
export const network = {
  state: state as ReadonlySignal<NetworkState>,

  async watch(): Promise<void> {
    const take = ({ connected, connectionType: type }: { connected: boolean; connectionType: ConnectionType }) => {
      const { value } = state;
      if (connected !== value.connected || type !== value.type) state.value = { connected, type };
    };
    const look = async () => take(await Network.getStatus());
    await Network.addListener('networkStatusChange', take);
    // A phone may join a Wi-Fi without a gap, and then no network has come or gone. A mere change of speed tells of itself, too.
    const { connection } = navigator as { connection?: Connection };
    if (connection?.type) connection.addEventListener('change', look);
    await look();
  },
};
