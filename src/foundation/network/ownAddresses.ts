import { networkInterfaces } from 'node:os';

/** The addresses by which this computer reaches others, as one text to compare. */
export const ownAddresses = (): string =>
  Object.values(networkInterfaces())
    .flatMap((found = []) => found)
    // Containers and the like come and go with an address for their own link alone.
    .filter(({ internal, address }) => !internal && !/^fe80:/i.test(address))
    .map(({ address }) => address)
    .sort()
    .join(' ');
