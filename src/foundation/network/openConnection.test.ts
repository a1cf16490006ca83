import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openConnection } from './openConnection.ts';

const facts = { netmask: '', mac: '', cidr: null, internal: false };

test.each(['93.184.0.7', '[2a01:0:0:1::99]', '[::ffff:0:7f00:1]'])(
  'a stranger’s link to %s can’t reach this computer or its neighbours',
  async (host) => {
    const interfaces = vi.spyOn(os, 'networkInterfaces').mockReturnValue({
      eth0: [
        { ...facts, address: '93.184.0.7', family: 'IPv4' },
        { ...facts, address: '2a01:0:0:1::7', family: 'IPv6', scopeid: 0 },
      ],
    });
    syncBuiltinESMExports();
    onTestFinished(() => {
      interfaces.mockRestore();
      syncBuiltinESMExports();
    });
    // With a proxy that isn't there, not even a failing test dials out.
    const opening = openConnection(new URL(`https://${host}/`), new URL('http://127.0.0.1:1'), {
      mustBePublic: true,
    });
    await expect(opening).rejects.toThrow('not public');
  },
);
