import { journey } from './journey.ts';
import { frames } from './paintedFrames.ts';

/** A journey through the page that shows every control. */
export function galleryJourney() {
  const app = journey({ world: {}, showsGallery: true });

  /** Shows one section alone, with its popups open. The window refuses other addresses, but not to load again. */
  async function visit(section: string): Promise<void> {
    await app.page.evaluate((id) => history.replaceState(null, '', `?section=${id}`), section);
    await app.page.reload();
    await app.page.locator(`article[id="${section}"]`).waitFor();
    // Before its first frame, a page gets no keys.
    await frames(app.page, 2);
  }

  /** Goes on from a section that was visited, without loading the page again. */
  async function turnTo(section: string): Promise<void> {
    await app.page.evaluate((id) => {
      history.replaceState(null, '', `?section=${id}`);
      dispatchEvent(new PopStateEvent('popstate'));
    }, section);
    await app.page.locator(`article[id="${section}"]`).waitFor();
  }

  return { app, visit, turnTo };
}
