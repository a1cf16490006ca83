import { type Agent, Agent as PlainAgent } from 'node:http';
import { Agent as SecureAgent } from 'node:https';
import { isIP } from 'node:net';
import { connect as connectSecurely } from 'node:tls';
import { callbackify } from 'node:util';
import { bareHostOf } from './hosts.ts';
import type { Network } from './network.ts';

/** Gives a web socket the connection for its address. */
export type ConnectAgent = (url: string) => Agent | undefined;

/** Connects the socket as the host itself connects: by its proxy, and within its deployment. */
export const createConnectAgent =
  (connect: Network['connect']): ConnectAgent =>
  (socketUrl) => {
    const url = new URL(socketUrl.replace(/^ws/, 'http'));
    const host = bareHostOf(url);
    const isSecure = url.protocol === 'https:';
    const open = async () => {
      const socket = await connect(url);
      return isSecure ? connectSecurely({ socket, host, servername: isIP(host) ? '' : host }) : socket;
    };
    const agent = isSecure ? new SecureAgent() : new PlainAgent();
    agent.createConnection = (_, done) => {
      if (done) callbackify(open)(done);
      return undefined;
    };
    return agent;
  };
