const { document, history, location } = globalThis;

// What stands after the "#" never reaches a server, so the page hands it to its own form.
for (const [name, value] of new URLSearchParams(location.hash.slice(1))) {
  const field = document.forms[0].elements.namedItem(name);
  if (field?.type === 'hidden') field.value = value;
}
history.replaceState(null, '', location.pathname);
