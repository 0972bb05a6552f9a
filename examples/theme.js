// Loads the theme and the language that the address names (`?theme=osprey&locale=de`), or else those chosen last.
// Written into the page while it is read, so that nothing is shown or measured without them.
{
  const named = new URLSearchParams(window.location.search);
  const theme = named.get('theme') ?? window.localStorage.getItem('dova-theme') ?? 'plain';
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
  const locale = named.get('locale') ?? window.localStorage.getItem('dova-locale') ?? 'en';
  window.localStorage.setItem('dova-locale', locale);
  if (locale !== 'en' && /^\w+$/.test(locale)) {
    // The page's own scripts wait for what is imported, but not for a module that awaits.
    document.write(`
      <script type="module">
        import { speak } from '/examples/locale.ts';
        import language from '/locale/${locale}.ts';
        speak(language);
      </script>`);
  }
}
