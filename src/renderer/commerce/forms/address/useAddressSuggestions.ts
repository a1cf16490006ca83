import { useEffect, useState } from 'react';
import {
  type AddressSuggestion,
  TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH,
} from '../../../../contracts/host/addresses.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { AddressLookup } from './addressLookup.ts';

const SHORTEST_QUERY = 3;
const PAUSE_MS = 300;

interface SuggestionsAsk extends Pick<AddressLookup, 'suggest'> {
  text: string;
  isEnabled: boolean;
  clock: Clock;
}

export function useAddressSuggestions({
  text,
  isEnabled,
  clock,
  suggest,
}: SuggestionsAsk): AddressSuggestion[] {
  const [answer, setAnswer] = useState<{ query: string; suggestions: AddressSuggestion[] }>();
  const query = text.trim().slice(0, TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH);
  const isAsking = isEnabled && query.length >= SHORTEST_QUERY;
  useEffect(() => {
    if (!isAsking) return;
    const ask = new AbortController();
    const run = async () => {
      const suggestions = await suggest(query, ask.signal);
      if (!ask.signal.aborted) setAnswer({ query, suggestions });
    };
    const timer = createDelayPolicy({ name: 'address-suggestions', delayMs: PAUSE_MS, clock }).arm(
      () => void run(),
    );
    return () => {
      timer.dispose();
      ask.abort();
    };
  }, [isAsking, query, clock, suggest]);
  return isAsking && answer?.query === query ? answer.suggestions : [];
}
