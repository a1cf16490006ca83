import {
  orvoBotSecretNameProblem,
  orvoBotSecretValueProblem,
} from '../../../foundation/model/bots/botSecretRules.ts';
import type { CardSecretOutcome } from '../../../foundation/model/bots/cardSecretOutcome.ts';

type Outcome = CardSecretOutcome['outcome'];

export interface CardSecretCopyDeps {
  box: {
    revealCard(names: string[]): Promise<ReadonlyMap<string, string> | 'unsupported'>;
    carryToBot(serverId: string, names: string[]): Promise<ReadonlyMap<string, Outcome>>;
  };
  /** This computer's own copy. */
  reveal(name: string): string | undefined;
  put(serverId: string, name: string, value: string): Promise<unknown>;
  reportFailure(error: unknown): void;
}

const FINAL_FROM_BOX: readonly Outcome[] = ['copied', 'invalid-name', 'invalid-value'];

const isSound = (value: string | undefined) =>
  value !== undefined && !orvoBotSecretValueProblem(value.trim());

/**
 * Gives some of the user's secrets to a Bot on the server. No value passes through a page, and one that fails doesn't
 * stop the others.
 */
export async function copyCardSecrets(
  deps: CardSecretCopyDeps,
  request: { serverId: string; names: readonly string[] },
): Promise<CardSecretOutcome[]> {
  const { box, reveal } = deps;
  const { serverId } = request;
  const names = [...new Set(request.names)];
  const reported = (error: unknown) => {
    deps.reportFailure(error);
    return null;
  };

  async function store(name: string, value: string | undefined): Promise<Outcome> {
    if (orvoBotSecretNameProblem(name)) return 'invalid-name';
    if (value === undefined) return 'missing';
    if (!isSound(value)) return 'invalid-value';
    return deps.put(serverId, name, value).then(
      () => 'copied',
      (error: unknown) => reported(error) ?? 'failed',
    );
  }
  async function copyRevealed(name: string, values: ReadonlyMap<string, string> | null): Promise<Outcome> {
    const fromBox = values?.get(name);
    const outcome = await store(name, isSound(fromBox) ? fromBox : (reveal(name) ?? fromBox));
    return values === null && outcome !== 'copied' ? 'box-unreachable' : outcome;
  }
  async function completeCarried(
    name: string,
    carried: ReadonlyMap<string, Outcome> | null,
  ): Promise<Outcome> {
    const ofBox = carried ? (carried.get(name) ?? 'missing') : 'box-unreachable';
    if (FINAL_FROM_BOX.includes(ofBox)) return ofBox;
    const own = await store(name, reveal(name));
    if (own === 'copied' || ofBox === 'missing') return own;
    return ofBox === 'failed' ? 'needs-update' : ofBox;
  }

  const values = await box.revealCard(names).catch(reported);
  const carried = values === 'unsupported' ? await box.carryToBot(serverId, names).catch(reported) : null;
  const outcomes: CardSecretOutcome[] = [];
  for (const name of names) {
    const outcome = await (values === 'unsupported'
      ? completeCarried(name, carried)
      : copyRevealed(name, values));
    outcomes.push({ name, outcome });
  }
  return outcomes;
}
