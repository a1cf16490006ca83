import type { Page } from 'playwright-core';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../../src/contracts/host/mainEdge.ts';

type Reply<Value> = { ok: true; value: Value } | { ok: false; failure: { code: string; detail: string } };

/** Calls the host as the page would. */
export const callHost = <Method extends MainEdgeMethod>(page: Page, method: Method, args?: ArgsOf<Method>) =>
  page.evaluate(([name, given]) => tamb.edge.invoke(`tamb:main:call:${name}`, given), [
    method,
    args ?? null,
  ] as const) as Promise<Reply<ResultOf<Method>>>;

/** The same, but a refusal is thrown. */
export async function askHost<Method extends MainEdgeMethod>(
  page: Page,
  method: Method,
  args?: ArgsOf<Method>,
) {
  const reply = await callHost(page, method, args);
  if (!reply.ok) throw new Error(`${method}: ${reply.failure.code} ${reply.failure.detail}`);
  return reply.value;
}
