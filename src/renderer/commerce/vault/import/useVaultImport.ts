import { useEffect, useRef, useState } from 'react';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { decodeText } from '../../../../foundation/model/files/decodeText.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { ExportSource } from './exportFormats.ts';
import { text } from './messages.ts';
import { parseVaultImport } from './parseVaultImport.ts';
import type { ImportLine, ImportPreview } from './previewItems.ts';
import { type LineOutcome, runImport } from './runImport.ts';

const FILE_MAX_BYTES = 5_000_000;
const PASTE_MAX_LENGTH = 1_000_000;

export interface ImportSummary {
  logins: number;
  cards: number;
  duplicates: number;
  vaultFull: number;
  failed: { preview: ImportPreview; message: string | undefined }[];
  isWhole: boolean;
}

export type ImportStage =
  | { kind: 'choosing'; problem?: MessageId; isReading?: boolean }
  | { kind: 'preview'; format: ExportSource; lines: readonly ImportLine[] }
  | { kind: 'running'; total: number; isStopping: boolean }
  | { kind: 'summary'; summary: ImportSummary };

/** Counts what became of the file's lines, each of them in one place only. */
function summaryOf(
  lines: readonly ImportLine[],
  outcomes: ReadonlyMap<ImportLine, LineOutcome>,
): ImportSummary {
  const summary: ImportSummary = {
    logins: 0,
    cards: 0,
    duplicates: 0,
    vaultFull: 0,
    failed: [],
    isWhole: true,
  };
  for (const line of lines) {
    const { preview, item } = line;
    const outcome = outcomes.get(line);
    if (!item && preview.status.kind === 'duplicate') summary.duplicates++;
    else if (!item) summary.failed.push({ preview, message: undefined });
    else if (!outcome) summary.isWhole = false;
    else if (outcome.kind === 'duplicate') summary.duplicates++;
    else if (outcome.kind === 'refused') summary.failed.push({ preview, message: outcome.message });
    else if (outcome.kind === 'vault-full') summary.vaultFull++;
    else summary[item.kind === 'card' ? 'cards' : 'logins']++;
  }
  return summary;
}

/**
 * Runs an import from the choice of a file to the summary. The file's text and its passwords are forgotten when the
 * view closes.
 */
export function useVaultImport() {
  const { orvoBotVault, clock, accountScope } = useClient();
  const cardsEnabled = useFeatureGate('orvo_bot_vault');
  const [stage, setStage] = useState<ImportStage>({ kind: 'choosing' });
  const [done, setDone] = useState(0);
  const [account] = useState(accountScope);
  const running = useRef<AbortController>(null);
  const isReading = useRef(false);
  useEffect(() => () => running.current?.abort(), []);

  /** Reads it anew, since another computer may have added what the file has too. */
  async function readVault() {
    await orvoBotVault.refresh();
    const state = orvoBotVault.snapshots.get();
    return state.status === 'ready' || state.status === 'empty' ? (shownValue(state) ?? []) : undefined;
  }
  async function take(readText: () => Promise<string>) {
    if (isReading.current) return;
    isReading.current = true;
    setStage({ kind: 'choosing', isReading: true });
    const refuse = (problem: MessageId) => setStage({ kind: 'choosing', problem });
    try {
      const content = await readText();
      const existing = await readVault();
      if (account.aborted) return;
      if (!existing) return refuse(text.vaultUnknown);
      const parsed = parseVaultImport({ text: content, existing, cardsEnabled, now: new Date(clock.now()) });
      if (parsed.kind === 'unrecognized') return refuse(text.unrecognized);
      setStage({ kind: 'preview', format: parsed.format, lines: parsed.rows });
    } catch {
      refuse(text.unreadable);
    } finally {
      isReading.current = false;
    }
  }

  return {
    stage,
    done,
    cardsEnabled,
    takeFile(file: File | undefined) {
      if (!file) return;
      if (file.size >= FILE_MAX_BYTES) return setStage({ kind: 'choosing', problem: text.tooLarge });
      void take(async () => decodeText(new Uint8Array(await file.arrayBuffer())));
    },
    takeText(content: string) {
      if (content.length > PASTE_MAX_LENGTH)
        return setStage({ kind: 'choosing', problem: text.pasteTooLong });
      void take(async () => content);
    },
    restart: () => setStage({ kind: 'choosing' }),
    async start(lines: readonly ImportLine[]) {
      if (running.current) return;
      const stopping = new AbortController();
      running.current = stopping;
      setDone(0);
      setStage({ kind: 'running', total: lines.filter(({ item }) => item).length, isStopping: false });
      const outcomes = await runImport({
        lines,
        vault: orvoBotVault.importing,
        readVault,
        // The lines that are left belong to the account that chose the file.
        signal: AbortSignal.any([stopping.signal, account]),
        onProgress: setDone,
      });
      running.current = null;
      if (account.aborted) return;
      setStage({ kind: 'summary', summary: summaryOf(lines, outcomes) });
      await orvoBotVault.refresh();
    },
    stop() {
      running.current?.abort();
      setStage((before) => (before.kind === 'running' ? { ...before, isStopping: true } : before));
    },
  };
}

export type VaultImport = ReturnType<typeof useVaultImport>;
