import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Where a Bot lives: "temporal" is the backend. */
export type Harness = 'temporal' | 'box' | 'unsupported';

export interface RosterChange {
  /** A Bot of the backend has joined. */
  addedTemporal: boolean;
  /** Bots that turned out to be the backend's after the box's routines had been shown for them. */
  staleBoxAutomations: string[];
  /** Bots of the backend that the box's whole roster lacks. It may be older than they are. */
  unlisted: string[];
}

/**
 * Knows whether the box or the backend answers for each Bot, and drops what the gateway says about the backend's Bots.
 */
export class AgentHarnessTracker {
  /** The Bots whose transcripts come from the backend. */
  readonly requiredAgents = new Set<string>();
  /** The number of Bots that have joined so far. */
  joined = 0;
  readonly #harnesses = new Map<string, Harness>();
  readonly #staleBoxCandidates = new Set<string>();
  /** No box lists a teammate's Bot, so its absence from a whole roster says nothing. */
  readonly #teammates = new Set<string>();
  #sessionAgent: string | null = null;

  harnessOf = (agentId: string): Harness | undefined => this.#harnesses.get(agentId);

  noteBoxAutomationRows = (agentId: string): void => {
    if (this.harnessOf(agentId) !== 'temporal') this.#staleBoxCandidates.add(agentId);
  };

  /** Bots that a roster doesn't name are only gone if the roster is whole and they are the box's own. */
  noteRoster(agents: unknown, { isWhole = false } = {}): RosterChange {
    const change: RosterChange = { addedTemporal: false, staleBoxAutomations: [], unlisted: [] };
    const gone = new Set(isWhole && Array.isArray(agents) ? this.#harnesses.keys() : []);
    for (const row of Array.isArray(agents) ? agents : []) {
      const id = isUnknownRecord(row) ? parseAgentId(row.id) : null;
      if (id === null) continue;
      const harness = harnessOfRow(row as Record<string, unknown>, this.harnessOf(id));
      if (!this.#harnesses.has(id)) this.joined++;
      this.#harnesses.set(id, harness);
      gone.delete(id);
      if (isUnknownRecord(row) && row.viewerIsOwner === false) this.#teammates.add(id);
      if (harness !== 'temporal') this.requiredAgents.delete(id);
      else if (!this.requiredAgents.has(id)) {
        this.requiredAgents.add(id);
        change.addedTemporal = true;
        if (this.#staleBoxCandidates.delete(id)) change.staleBoxAutomations.push(id);
      }
    }
    for (const id of gone) {
      if (this.#teammates.has(id)) continue;
      if (this.requiredAgents.has(id)) change.unlisted.push(id);
      else this.forget(id);
    }
    return change;
  }

  forget(agentId: string): void {
    this.#harnesses.delete(agentId);
    this.requiredAgents.delete(agentId);
    this.#teammates.delete(agentId);
  }

  agentCounts(): { boxAgents: number; serverAgents: number } {
    const serverAgents = this.requiredAgents.size;
    return { boxAgents: this.#harnesses.size - serverAgents, serverAgents };
  }

  noteGatewaySession(payload: unknown): void {
    if (isUnknownRecord(payload) && typeof payload.activeAgentId === 'string')
      this.#sessionAgent = parseAgentId(payload.activeAgentId);
  }

  /**
   * The event as the pages may get it. Null when the gateway doesn't answer for its Bot, or the Bot can't be
   * determined.
   */
  gatewayTranscript(payload: unknown, { legacyServerActive }: { legacyServerActive: boolean }): unknown {
    if (legacyServerActive) return null;
    if (!isUnknownRecord(payload)) return payload;
    const isSnapshot = payload.type === 'snapshot';
    const named = isSnapshot ? payload.activeAgentId : payload.agentId;
    if (named !== undefined && (typeof named !== 'string' || named === '')) return null;
    const agentId = named ?? this.#sessionAgent;
    if (agentId === null) return this.#hasOnlyBoxAgents() ? payload : null;
    const harness = this.harnessOf(agentId);
    if (harness === 'temporal' || harness === 'unsupported') return null;
    if (named !== undefined || isSnapshot || this.#hasOnlyBoxAgents()) return payload;
    return { ...payload, agentId };
  }

  #hasOnlyBoxAgents = () => this.#harnesses.values().every((harness) => harness === 'box');
}

/** The box's rows name no harness, and an update without one leaves a Bot where it was. */
function harnessOfRow({ harness }: Record<string, unknown>, previous: Harness | undefined): Harness {
  if (harness === undefined || harness === null || harness === '') return previous ?? 'box';
  return harness === 'temporal' || harness === 'box' ? harness : 'unsupported';
}
