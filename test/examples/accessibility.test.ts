/*
 * Opens the page of examples in three combinations of theme and width, goes through its sections,
 * and looks for serious accessibility faults with axe. The tool is imported as text, because it
 * has to be evaluated inside each frame to examine that frame's document. Faults are gathered by
 * section and compared once at the end, so one run reports them all.
 */
import axe from 'axe-core/axe.min.js?raw';
import { afterAll, expect, test } from 'vitest';
import { whileLoading } from '../support/clock';

/**
 * Just the paths are used and no section is loaded: '../../examples/sections/grid.ts' would become
 * 'grid'.
 */
const names = Object.keys(import.meta.glob('../../examples/sections/*.ts')).map((file) =>
  file.replace(/^.*\/|\.ts$/g, ''),
);
const views = [
  { theme: 'plain', width: 1280 },
  { theme: 'marlin', width: 390 },
  { theme: 'osprey', width: 900 },
];

interface Fault {
  id: string;
  impact: string;
  nodes: { target: string[]; failureSummary: string }[];
}

const frames: HTMLIFrameElement[] = [];

/** The page of examples in a frame, with the tool that looks for faults in it. */
async function openPage(theme: string, width: number): Promise<any> {
  const frame = document.createElement('iframe');
  frames.push(frame);
  frame.style.cssText = `position:fixed;top:0;left:0;width:${width}px;height:800px;border:0;`;
  frame.src = `/examples/index.html?theme=${theme}`;
  document.body.append(frame);
  const page: any = frame.contentWindow;
  // The marked link in the navigation shows that the page's own code has run.
  await expect
    .poll(() => page.document.querySelector('.page-nav a[aria-current]'), whileLoading)
    .toBeTruthy();
  page.eval(axe);
  return page;
}

/** Examples that are pages of their own need the tool, too. */
async function prepareFrames(page: any): Promise<void> {
  for (const { contentWindow: inner } of page.document.querySelectorAll('iframe.page-frame')) {
    await expect
      .poll(() => inner.document.querySelector('.w-viewport > body > *'), whileLoading)
      .toBeTruthy();
    const seen = (selector: string): HTMLElement[] =>
      [...inner.document.querySelectorAll(selector)].filter((each) => each.checkVisibility());
    // A grid without rows or a mask still on view means that data is loading, and axe would judge
    // a half-built page. Hidden ones don't count, as they may stay that way.
    const isReady = () => !seen('.w-grid-view:not(:has(.w-grid-row)), .w-mask').length;
    await expect.poll(isReady).toBe(true);
    inner.eval(axe);
  }
}

const describeFault = ({ id, nodes }: Fault) => {
  // The first line of the summary is a heading, so the second, the first actual reason, is taken.
  const [, reason = ''] = nodes[0]?.failureSummary.split('\n') ?? [];
  return `${id}: ${nodes.map(({ target }) => target.join(' ')).join(', ')} (${reason.trim()})`;
};

afterAll(() => {
  for (const frame of frames) {
    frame.remove();
  }
});

test.each(views)(
  'No example has serious faults for readers and keyboards: $theme, $width pixels',
  async ({ theme, width }) => {
    const page = await openPage(theme, width);
    const found: Record<string, string[]> = {};
    for (const name of names) {
      // Changing the hash switches the section within the loaded page, so axe needn't be evaluated
      // there again.
      page.location.hash = name;
      await expect
        .poll(() => page.document.querySelector(`.page-nav a[aria-current][href="#${name}"]`))
        .toBeTruthy();
      await prepareFrames(page);
      // One row is like the other, and looking at thousands takes long.
      for (const row of page.document.querySelectorAll('tr:nth-child(n + 20)')) {
        // Leaves the first 19 rows of a table. The list from `querySelectorAll` is fixed, so
        // removing while looping skips none.
        row.remove();
      }
      const { violations } = await page.axe.run({ resultTypes: ['violations'] });
      const faults = violations.filter(({ impact }: Fault) => impact === 'critical' || impact === 'serious');
      // Sections without faults get no entry, so an empty object means success and a failure shows
      // just the names concerned.
      if (faults.length) {
        found[name] = faults.map(describeFault);
      }
    }
    expect(found).toEqual({});
  },
  900_000,
);
