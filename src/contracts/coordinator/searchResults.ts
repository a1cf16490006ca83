interface Match {
  agentId: string;
  entryId: string;
  timestampMs: number;
}

export interface MessageMatch extends Match {
  role: string;
  snippet: string;
}

export interface MediaMatch extends Match {
  fileName: string;
  ext: string;
  mime: string | null;
  kind: string;
  width: number | null;
  height: number | null;
}

export interface SearchPage<Found> {
  matches: Found[];
  /** How far the search went. With a continuation, it can go on further back. */
  coverage: { isComplete: boolean; continuation: string | null };
}
