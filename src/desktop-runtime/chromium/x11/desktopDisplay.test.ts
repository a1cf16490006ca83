import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { expect, test, vi } from 'vitest';
import { openDesktopDisplay } from './desktopDisplay.ts';

/** As short as a server's greeting can be. */
const welcome = Buffer.alloc(72);
welcome[0] = 1;
welcome.writeUInt16LE(16, 6);

test('the session ends with the X server, not when one connection to it breaks', async () => {
  const lines: Socket[] = [];
  const server = createServer((line) => {
    lines.push(line);
    line.once('data', () => line.write(welcome));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const number = (server.address() as AddressInfo).port - 6000;
  const gone = vi.fn();
  openDesktopDisplay({ DISPLAY: `127.0.0.1:${number}` }).onGone(gone);

  await vi.waitFor(() => expect(lines[0]?.bytesRead).toBeGreaterThan(12));
  lines[0]!.destroy();
  await vi.waitFor(() => expect(lines[1]?.bytesWritten).toBe(welcome.length));
  expect(gone).not.toHaveBeenCalled();

  server.close();
  lines[1]!.destroy();
  await vi.waitFor(() => expect(gone).toHaveBeenCalledOnce());
});
