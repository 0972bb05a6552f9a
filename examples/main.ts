import { ComponentQuery, onReady, QuickTipManager } from '../src';
import { highlight } from './highlight';
import { groups, type Section } from './section';

const modules = import.meta.glob<Section>('./sections/*.ts', { eager: true });
const sources = import.meta.glob<string>('./sections/*.ts', { query: '?raw', import: 'default' });

const rank = ({ group, order = 100 }: Section) => groups.indexOf(group) * 1000 + order;
const sections = Object.entries(modules)
  .map(([file, section]) => ({ file, section, path: file.replace(/^.*\/|\.ts$/g, '') }))
  .sort((a, b) => rank(a.section) - rank(b.section) || a.section.title.localeCompare(b.section.title));

const find = <T extends HTMLElement>(selector: string) => document.querySelector(selector) as T;
const nav = find('.page-nav');
const menu = find('.page-menu');
const main = find('.page-main');
const source = find<HTMLDetailsElement>('.page-source');

for (const group of groups) {
  const members = sections.filter(({ section }) => section.group === group);
  if (members.length) {
    const links = members.map(({ path, section }) => `<li><a href="#${path}">${section.title}</a></li>`);
    nav.insertAdjacentHTML('beforeend', `<h2>${group}</h2><ul>${links.join('')}</ul>`);
  }
}

let leave: (() => void) | void;

function toggleMenu(open: boolean): void {
  menu.setAttribute('aria-expanded', String(open));
  nav.classList.toggle('page-nav-open', open);
}

async function showSource(): Promise<void> {
  const { file, section } = current();
  const text = section.source ?? (await sources[file]?.());
  if (file === current().file) {
    find('.page-source code').innerHTML = highlight(text ?? '');
  }
}

// A section may keep routes of its own behind its name.
const current = () =>
  sections.find(({ path }) => path === window.location.hash.slice(1).split('/')[0]) ??
  (sections[0] as (typeof sections)[0]);

let shown = '';

function show(): void {
  const { path, section } = current();
  toggleMenu(false);
  if (path === shown) {
    return;
  }
  shown = path;
  // Windows that the reader has opened go with their example.
  for (const opened of ComponentQuery.query('window{isVisible()}')) {
    opened.close();
  }
  leave?.();
  document.title = `${section.title} – Dova examples`;
  find('h1').textContent = section.title;
  find('.page-summary').textContent = section.summary;
  for (const link of nav.querySelectorAll('a')) {
    link.toggleAttribute('aria-current', link.hash === `#${path}`);
  }
  // A new element each time, so that nothing of the former section stays behind.
  const stage = document.createElement('div');
  stage.className = 'page-stage';
  find('.page-stage').replaceWith(stage);
  // First: windows stay where they come up.
  main.scrollTop = 0;
  leave = section.render(stage);
  if (source.open) {
    showSource();
  } else {
    find('.page-source code').textContent = '';
  }
}

const theme = find<HTMLSelectElement>('.page-theme select');
theme.value = document.documentElement.dataset.theme ?? '';
theme.addEventListener('change', () => {
  window.location.search = `?theme=${theme.value}`;
});
menu.addEventListener('click', () => toggleMenu(menu.getAttribute('aria-expanded') !== 'true'));
source.addEventListener('toggle', () => source.open && showSource());
window.addEventListener('hashchange', show);
onReady(() => {
  QuickTipManager.init();
  show();
});
