import { type RefObject, useRef, useState } from 'react';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import type { AvatarAgent } from '../avatarClient.ts';
import { noteBotUpdated } from '../botReactions.ts';
import type { Character } from '../CharacterPicker.tsx';
import { useAvatarImageActions } from '../imageActions.ts';
import { photoSourceOf } from '../photoSource.ts';
import { type Candidate, type Crop, defaultCrop } from './crop.ts';
import { createLookOrder, runAvatarGeneration } from './generation.ts';
import { exportAvatarPng } from './imagePipeline.ts';
import { pickCandidate } from './pickCandidate.ts';

/** What saving would give the Bot. A character takes the place of its picture. */
export type AvatarDraft =
  | { kind: 'unchanged' }
  | { kind: 'character'; character: Character }
  | { kind: 'picture'; candidate: Candidate };

const UNCHANGED: AvatarDraft = { kind: 'unchanged' };

const looks = createLookOrder();

export function useAvatarDraft(agent: AvatarAgent, editorRef: RefObject<HTMLElement | null>) {
  const { roster } = useClient();
  const { pickFile, generateImage } = useAvatarImageActions();
  const [draft, setDraft] = useState(UNCHANGED);
  const [error, setError] = useState<string | null>(null);
  const [isGenerating, setIsGenerating] = useState(false);
  const selectionSeqRef = useRef(0);
  const { id } = agent;

  /** A picture that is still being generated must not replace what the user chose since. */
  const choose = (next: AvatarDraft) => {
    selectionSeqRef.current++;
    setIsGenerating(false);
    setError(null);
    setDraft(next);
  };
  const storePicture = async ({ source, crop }: Pick<Candidate, 'source' | 'crop'>) =>
    roster.setAgentAvatarBytes({ id, pngBase64: await exportAvatarPng(source, crop) });
  const showFailure = (failure: unknown) => {
    setError(errorMessage(failure));
    return false;
  };

  const picking = useAction(async () => {
    const candidate = await pickCandidate(pickFile);
    if (candidate) choose({ kind: 'picture', candidate });
  });
  const saving = useAction(async () => {
    choose(draft);
    looks.admit(id, looks.choose());
    if (draft.kind === 'picture') await storePicture(draft.candidate);
    if (draft.kind !== 'character') return;
    if (Object.keys(draft.character).length > 0) await roster.updateAgent(id, draft.character);
    if (photoSourceOf(agent)) await roster.setAgentAvatarBytes({ id, pngBase64: null });
    noteBotUpdated(id);
  });

  return {
    draft,
    error,
    isGenerating,
    isPicking: picking.isPending,
    isSaving: saving.isPending,
    pick: () => void picking.run().catch(showFailure),
    discard: () => choose(UNCHANGED),
    changeCharacter: (change: Character) =>
      choose({
        kind: 'character',
        character: { ...(draft.kind === 'character' && draft.character), ...change },
      }),
    changeCrop: (change: (crop: Crop) => Crop) =>
      setDraft((now) =>
        now.kind === 'picture'
          ? { ...now, candidate: { ...now.candidate, crop: change(now.candidate.crop) } }
          : now,
      ),
    generate(typed: string) {
      const description = typed.trim();
      if (description === '' || isGenerating) return;
      setError(null);
      setIsGenerating(true);
      const look = looks.choose();
      void runAvatarGeneration({
        generateImage,
        description,
        selectionSeqRef,
        isEditorClosed: () => editorRef.current === null,
        async commitDismissedResult(source) {
          if (looks.admit(id, look)) await storePicture({ source, crop: defaultCrop(source) });
        },
        setCandidate: (candidate) => setDraft({ kind: 'picture', candidate }),
        setError,
        setIsGenerating,
      });
    },
    /** Answers whether it worked. */
    save: () => saving.run().then(() => true, showFailure),
  };
}
