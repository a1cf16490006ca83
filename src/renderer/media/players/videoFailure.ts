import type { Client } from '../../client/client.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';

const codes = ['unknown', 'aborted', 'network', 'decode', 'source_not_supported'] as const;
const ownSchemes = ['blob', 'data'] as const;
const mimes = ['mp4', 'webm', 'quicktime'] as const;

let occurrence = 0;

/** If a film's pictures can't be decoded, the browser still plays the sound and reports no error. */
export const hasNoPicture = ({ videoWidth }: HTMLVideoElement): boolean => videoWidth === 0;

export function reportVideoFailure(reports: Client['reports'], name: string, video: HTMLVideoElement): void {
  const scheme = URL.parse(video.currentSrc)?.protocol.slice(0, -1);
  const type = mediaTypeOf(name)?.split('/')[1];
  reports.reportClientFailure({
    kind: 'media_video_error',
    surface: 'lightbox',
    mediaErrorCode: video.error ? (codes[video.error.code] ?? 'unknown') : 'source_not_supported',
    mime: type === undefined ? 'unknown' : (mimes.find((known) => known === type) ?? 'other'),
    sourceScheme: ownSchemes.find((known) => known === scheme) ?? 'media',
    occurrence: ++occurrence,
  });
}
