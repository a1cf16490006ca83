export interface PlaneAddress {
  surface: 'chat' | 'page-stage' | 'agent-exchange';
  agentId: string;
  /** Empty for the Bot's default session. */
  sessionId: string;
  /** The other side of an exchange between agents. */
  tunnelPeerId?: string | null;
}

export const planeKeyOf = ({ surface, agentId, sessionId, tunnelPeerId = null }: PlaneAddress): string =>
  JSON.stringify([surface, agentId, sessionId, tunnelPeerId]);
