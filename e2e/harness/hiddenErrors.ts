/** Gathers what goes wrong without showing in the window: a page's uncaught error, a call that nothing serves. */
export interface HiddenErrorWatch {
  notePageError(error: Error): void;
  notePageLine(line: string): void;
  /** Reads a line of the host's or the coordinator's log. */
  noteHostLine(line: string): void;
  noteUnserved(server: string, call: string): void;
  /** What was found since the last time, and wasn't expected. */
  take(): string[];
}

export function watchHiddenErrors(expected: readonly (string | RegExp)[]): HiddenErrorWatch {
  const found = new Set<string>();
  const note = (finding: string) => {
    const fits = (one: string | RegExp) =>
      typeof one === 'string' ? finding.includes(one) : one.test(finding);
    if (!expected.some(fits)) found.add(finding);
  };
  const noteUnserved = (server: string, call: string) => note(`The ${server} doesn’t serve ${call}.`);

  return {
    notePageError: (error) => note(`Uncaught in a page: ${error.stack || error.message}`),
    notePageLine(line) {
      if (/Content.Security.Policy/i.test(line)) note(`Refused by the content policy: ${line}`);
    },
    noteHostLine(line) {
      const [, server, call] = /(\w+)[ /]unserved-call: (\S+)/.exec(line) ?? [];
      if (server && call) noteUnserved(server, call);
      // A view's boundary catches its error, so the driver doesn't hear of it.
      const [view] = /renderer view-\S+: \w+/.exec(line) ?? [];
      if (view) note(`A view failed: ${view}`);
    },
    noteUnserved,
    take() {
      const findings = [...found];
      found.clear();
      return findings;
    },
  };
}
