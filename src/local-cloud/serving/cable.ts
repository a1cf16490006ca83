import type { Server, Socket } from 'node:net';

/**
 * The connection between the servers and the network. While it is unplugged, the servers keep their ports, so nobody
 * else takes them.
 */
export interface Cable {
  connect(server: Server): void;
  setPlugged(isPlugged: boolean): void;
}

export function createCable(): Cable {
  const sockets = new Set<Socket>();
  let isPlugged = true;
  return {
    connect(server) {
      server.prependListener('connection', (socket: Socket) => {
        if (!isPlugged) return void socket.destroy();
        sockets.add(socket);
        socket.once('close', () => sockets.delete(socket));
      });
    },
    setPlugged(next) {
      isPlugged = next;
      if (!isPlugged) for (const socket of sockets) socket.destroy();
    },
  };
}
