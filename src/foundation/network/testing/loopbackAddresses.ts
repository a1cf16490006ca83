import { networkInterfaces } from 'node:os';

const found = Object.values(networkInterfaces()).flatMap((all = []) => all.map(({ address }) => address));

/** The addresses of `localhost` that this computer has. Some computers have no IPv6. */
export const loopbackAddresses = ['127.0.0.1', '::1'].filter((address) => found.includes(address));
