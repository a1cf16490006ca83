import { createContext } from 'react';
import type { Routine } from '../../../contracts/coordinator/routine.ts';
import type { ImageMarkupStore, ImageTarget } from './markup/markupStore.ts';
import type { MentionOptions, SkillOptions } from './menus/menuOptions.ts';
import type { Dictation } from '../../client/speech/recording/dictationTypes.ts';

export interface ImageMarkupFeature {
  /** Each Bot's composer has its own. */
  storeFor(agentId: string): ImageMarkupStore;
  /** Null when the image is gone. */
  loadImage(target: ImageTarget): Promise<Blob | null>;
}

/** What features above the chat bring to the composer. It offers only what is there. */
export interface ComposerFeatures {
  /** Which of the files are photos of payment cards. */
  screenCardPhotos?(files: readonly File[]): Promise<ReadonlySet<File>>;
  imageMarkup?: ImageMarkupFeature;
  dictation?: Dictation;
  /** When a Bot's routine runs, in the words of its own pane. */
  describeRoutine?(agentId: string, routine: Routine): string;
  /** What "/" and "@" offer beside Bots, people and skills. */
  menuSourcesFor?(
    agentId: string | null,
  ): Partial<
    Pick<SkillOptions, 'resolveSkillIcon' | 'getActions'> &
      Pick<MentionOptions, 'getMcpSection' | 'loadTools'>
  >;
}

export const ComposerFeaturesContext = createContext<ComposerFeatures>({});
