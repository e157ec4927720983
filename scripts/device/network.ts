import { type ConnectionType, Network } from '@capacitor/network';
import { type ReadonlySignal, signal } from '@preact/signals-core';

export interface NetworkState {
  connected: boolean;
  type: ConnectionType;
}

const state = signal<NetworkState>({ connected: globalThis.navigator?.onLine ?? true, type: 'unknown' });

/** Whether the device has a network, as far as it knows: a hotel's login page counts as one. */
export const network = {
  state: state as ReadonlySignal<NetworkState>,

  async watch(): Promise<void> {
    const take = ({ connected, connectionType }: { connected: boolean; connectionType: ConnectionType }) => {
      state.value = { connected, type: connectionType };
    };
    await Network.addListener('networkStatusChange', take);
    take(await Network.getStatus());
  },
};
