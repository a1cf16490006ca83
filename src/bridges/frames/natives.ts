// Frames share their world with the content, which may replace whatever it finds there. So scripts of ours take what
// they need before any code of the content's runs, and call it through `apply` alone.

export type Method = (this: unknown, ...args: never[]) => unknown;

export const { apply } = Reflect;
const { getOwnPropertyDescriptor } = Reflect;

export const getterOf = (owner: object, name: string): (() => unknown) =>
  getOwnPropertyDescriptor(owner, name)!.get!;
export const methodOf = (owner: object, name: string): Method =>
  (owner as Record<string, unknown>)[name] as Method;
