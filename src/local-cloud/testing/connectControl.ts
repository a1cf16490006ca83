import type { CloudControl } from '../control/control.ts';

/** The control of a cloud that runs in another process, whose ready line names `address`. */
export function connectControl(address: string): CloudControl {
  const operationOf = (name: string) => async (argument?: unknown) => {
    const answer = await fetch(`${address}/${name}`, {
      method: 'POST',
      body: JSON.stringify(argument ?? {}),
    });
    const value: unknown = await answer.json();
    if (!answer.ok) throw new Error(`${name}: ${(value as { error: string }).error}`);
    return value;
  };
  return new Proxy({} as CloudControl, { get: (_, name) => operationOf(String(name)) });
}
