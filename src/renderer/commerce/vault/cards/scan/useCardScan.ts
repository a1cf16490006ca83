import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type { CardPhoto } from '../../../../../contracts/host/cardPhotos.ts';
import { useClient } from '../../../../client/useClient.tsx';
import { type DeviceProblem, deviceProblemOf } from '../../../../platform/audio/deviceProblem.ts';
import { captureError } from '../../../../platform/errorReports.ts';
import { type CardFields, cardPhotoFieldsOf } from '../../../forms/card-photos/cardPhotoFields.ts';
import { type OpenCamera, openCamera } from './openCamera.ts';
import { type ScanFailure, type ScanPhase, scanCard } from './scanCard.ts';
import { createVideoFrames } from './videoFrames.ts';

export type ScanView =
  | { kind: 'starting' }
  | { kind: 'scanning'; phase: ScanPhase }
  | { kind: 'failed'; reason: ScanFailure }
  | { kind: 'no-picture'; problem: DeviceProblem };

interface CardScan {
  earlierPhotos: readonly CardPhoto[];
  onRead(values: CardFields, photos: CardPhoto[]): void;
}

/** Runs the camera and a scan for as long as `attach` is given an element. */
export function useCardScan({ earlierPhotos, onRead }: CardScan) {
  const { cardPhotos, clock } = useClient();
  const [video, attach] = useState<HTMLVideoElement | null>(null);
  const [view, setView] = useState<ScanView>({ kind: 'starting' });
  const [camera, setCamera] = useState<OpenCamera>();
  const [chosenId, chooseCamera] = useState<string>();
  const [attempt, setAttempt] = useState(0);

  const readEarlierPhotos = useEffectEvent(() => earlierPhotos);
  const giveRead = useEffectEvent(onRead);
  const scanAgain = useCallback(() => {
    setView({ kind: 'starting' });
    setAttempt((before) => before + 1);
  }, []);

  useEffect(() => {
    if (!video) return;
    const stopping = new AbortController();
    const { signal } = stopping;

    async function read(photos: CardPhoto[]) {
      const answer = await cardPhotos.readCardPhoto({ photos }, { signal });
      if (answer.outcome !== 'read') return answer.outcome;
      const fields = cardPhotoFieldsOf(answer);
      return Object.keys(fields).length > 0 ? fields : 'not_found';
    }
    async function run(element: HTMLVideoElement) {
      // If a camera has gone, another may take its place. If there is none, opening fails.
      const opened = await openCamera(element, { chosenId, signal, onGone: scanAgain });
      if (!opened) return;
      setCamera(opened);
      const result = await scanCard(
        {
          clock,
          earlierPhotos: readEarlierPhotos(),
          ...createVideoFrames(element),
          ...(cardPhotos.canScreen && { screen: cardPhotos.screenCardImage }),
          read: (photos) =>
            read(photos).catch((error: unknown) => {
              if (!signal.aborted) captureError(error, { area: 'card-photo-fill' });
              return 'unavailable' as const;
            }),
          onPhase: (phase) =>
            setView((before) =>
              before.kind === 'scanning' && before.phase === phase ? before : { kind: 'scanning', phase },
            ),
        },
        signal,
      );
      if (signal.aborted || !result) return;
      if (result.kind === 'read') giveRead(result.values, result.photos);
      else setView(result);
    }
    run(video).catch((error: unknown) => {
      if (signal.aborted) return;
      const problem = deviceProblemOf(error);
      // The chosen camera may have been unplugged; the usual one may still be there.
      if (chosenId && problem !== 'refused') return chooseCamera(undefined);
      if (problem === 'failed') captureError(error, { area: 'vault-card-scan' });
      setView({ kind: 'no-picture', problem });
    });
    return () => stopping.abort();
  }, [video, chosenId, attempt, cardPhotos, clock, scanAgain]);

  return { attach, view, camera, chooseCamera, scanAgain };
}
