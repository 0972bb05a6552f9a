// Loads the style sheet and the script of the theme that the address names (`?theme=osprey`), or else the one chosen last.
// Written into the page while it is read, so that nothing is shown or measured without it.
{
  const named = new URLSearchParams(window.location.search).get('theme');
  const theme = named ?? window.localStorage.getItem('dova-theme') ?? 'plain';
  const known = ['plain', 'marlin', 'osprey'].includes(theme) ? theme : 'plain';
  window.localStorage.setItem('dova-theme', known);
  document.documentElement.dataset.theme = known;
  const folder = known === 'plain' ? 'base' : known;
  document.write(`<link rel="stylesheet" href="/theme/${folder}/index.scss">`);
  if (known !== 'plain') {
    document.write(`
      <script type="module" src="/examples/framework.ts"></script>
      <script type="module" src="/theme/${known}/overrides/index.ts"></script>`);
  }
}
