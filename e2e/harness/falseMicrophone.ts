import { writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** A browser whose microphone plays a WAV file, from its beginning each time that somebody listens. */
export function browserThatHears(soundFile: string, dataFolder: string): { TAMB_CHROMIUM: string } {
  const program = join(dataFolder, 'hearing-chromium');
  writeFileSync(
    program,
    `#!/bin/sh
exec chromium --use-fake-device-for-media-stream '--use-file-for-fake-audio-capture=${soundFile}%noloop' "$@"
`,
    { mode: 0o755 },
  );
  return { TAMB_CHROMIUM: program };
}
