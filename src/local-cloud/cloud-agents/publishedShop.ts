/** Where the website shows an app that was published. */
export const PUBLISHED_PATH = '/published';

const PRINTS = ['Night moth', 'Pear on grey', 'Harbour', 'Three hills'];

/** The shop that a run has built. */
export const publishedShop = (): string => `<!doctype html>
<meta name="viewport" content="width=device-width">
<title>Kessler Prints</title>
<link rel="stylesheet" href="/loginPage.css">
<link rel="icon" href="data:,">
<main><h1>Kessler Prints</h1>${PRINTS.map((name) => `<p>${name}</p>`).join('')}</main>`;
