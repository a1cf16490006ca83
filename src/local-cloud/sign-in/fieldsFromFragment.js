// The page waits for this script, which is no module for that, and so can't declare `document` and `location` anew.
const { document: page, history, location: address } = globalThis;

// What stands after the "#" never reaches a server, so the page hands it to its own form.
for (const [name, value] of new URLSearchParams(address.hash.slice(1))) {
  const field = page.forms[0].elements.namedItem(name);
  if (field?.type === 'hidden') field.value = value;
}
history.replaceState(null, '', address.pathname);
