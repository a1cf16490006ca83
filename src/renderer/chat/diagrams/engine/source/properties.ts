/**
 * Reads a node's properties, as in `@{ shape: cyl, label: "Orders" }`. Takes what stands between the braces.
 */
export const readProperties = (body: string): Map<string, string> =>
  new Map(
    Array.from(body.matchAll(/(\w+)\s*:\s*(?:"([^"]*)"|'([^']*)'|([^,\n]*))/g), ([, key = '', ...values]) => [
      key,
      (values.find((value) => value !== undefined) ?? '').trim(),
    ]),
  );
