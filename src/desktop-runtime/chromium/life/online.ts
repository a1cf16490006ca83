import { networkInterfaces } from 'node:os';

export interface Online {
  isOnline(): boolean;
  hearPage(isOnline: boolean): void;
}

/** The browser knows of cables and radios. An address alone may belong to a network inside this computer. */
export function createOnline(): Online {
  let isOnlineToPages = true;
  const hasAddress = () =>
    Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));
  return {
    isOnline: () => isOnlineToPages && hasAddress(),
    hearPage: (isOnline) => void (isOnlineToPages = isOnline),
  };
}
