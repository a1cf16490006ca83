import type { AvatarImageActions } from '../imageActions.ts';
import { type Candidate, defaultCrop } from './crop.ts';
import { loadAndDownscale } from './imagePipeline.ts';

/** Null when the user chose no file. */
export async function pickCandidate(pickFile: AvatarImageActions['pickFile']): Promise<Candidate | null> {
  const file = await pickFile();
  if (!file) return null;
  const source = await loadAndDownscale(file.dataUrl);
  return { source, crop: defaultCrop(source), fileName: file.fileName };
}
