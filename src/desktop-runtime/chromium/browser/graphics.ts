import type { Life } from '../../contract/life.ts';
import type { Session } from './devtools.ts';

export interface FollowedGraphics extends Pick<Life['graphics'], 'features' | 'devices'> {
  /** Reads the features ahead of time, since `features` has to answer at once. */
  refresh(): Promise<void>;
}

export function createGraphics(getBrowser: () => Promise<Session>): FollowedGraphics {
  let features: Record<string, string> = {};
  const read = async () => {
    const { gpu } = await (await getBrowser()).send('SystemInfo.getInfo');
    features = gpu.featureStatus ?? {};
    return { devices: gpu.devices };
  };
  return {
    features: () => features,
    devices: read,
    async refresh() {
      await read();
    },
  };
}
