import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { build, normalizePath } from 'vite';

const folder = normalizePath(fileURLToPath(new URL('../src/', import.meta.url)));
const address = '/src/dova.js';
const file = `${folder}dova.js`;

/**
 * Serves all of `src/` to pages as one file, which loads many times faster than 750. Modules keep their addresses, and
 * none runs before somebody imports it. Source maps lead back to the sources.
 */
export function frameworkInOneFile() {
  let bundle;
  /** The newest state of the sources, also for those who began to wait for an older one. */
  const getBundle = async () => {
    bundle ??= bundleSources();
    const current = bundle;
    try {
      const chunks = await current;
      return current === bundle ? chunks : getBundle();
    } catch (error) {
      if (current !== bundle) {
        return getBundle();
      }
      bundle = null;
      throw error;
    }
  };
  return {
    name: 'dova-framework',
    apply: 'serve',
    enforce: 'pre',

    configureServer(server) {
      // With each change of a source, all modules get other names for what they take from the file.
      server.watcher.on('all', (_event, path) => {
        if (normalizePath(path).startsWith(folder)) {
          bundle = null;
          const { moduleGraph } = server.environments.client;
          for (const module of moduleGraph.idToModuleMap.values()) {
            if (module.id.startsWith(folder)) {
              moduleGraph.invalidateModule(module);
            }
          }
        }
      });
      server.middlewares.use(async (request, response, next) => {
        // Whatever page is asked for will want it.
        getBundle().catch(() => {});
        if (request.url.split('?')[0] !== address) {
          next();
          return;
        }
        // The server would write the map into the file, which is larger than the file itself.
        try {
          const { code, etag } = await server.transformRequest(address);
          const isKnown = request.headers['if-none-match'] === etag;
          response.writeHead(isKnown ? 304 : 200, {
            'Content-Type': 'text/javascript',
            'Cache-Control': 'no-cache',
            Etag: etag,
          });
          response.end(isKnown ? undefined : `${code}\n//# sourceMappingURL=dova.js.map`);
        } catch (error) {
          next(error);
        }
      });
    },

    resolveId(id, importer) {
      return id === address || (importer?.startsWith(folder) && id.endsWith('/dova.js')) ? file : null;
    },

    async load(id) {
      if (!id.startsWith(folder) || id.includes('?')) {
        return null;
      }
      const chunk = (await getBundle()).get(id);
      if (id === file) {
        // Pages are loaded anew when one of these changes.
        for (const source of Object.keys(chunk.modules)) {
          if (source.startsWith(folder)) {
            this.addWatchFile(source);
          }
        }
      }
      return chunk && { code: chunk.code, map: chunk.map ?? { mappings: '' } };
    },
  };
}

/** The file with all modules, and for each of them one that runs it and hands on what it exports. */
async function bundleSources() {
  const modules = readdirSync(folder, { recursive: true })
    .filter((name) => name.endsWith('.ts'))
    .map((name) => normalizePath(name).slice(0, -3));
  const { output } = await build({
    configFile: false,
    logLevel: 'silent',
    define: { 'import.meta.env.DEV': `${process.env.NODE_ENV !== 'production'}` },
    build: {
      write: false,
      outDir: folder,
      target: 'esnext',
      minify: false,
      modulePreload: false,
      sourcemap: 'hidden',
      rolldownOptions: {
        input: Object.fromEntries(modules.map((name) => [name, `${folder}${name}.ts`])),
        preserveEntrySignatures: 'strict',
        treeshake: false,
        output: {
          strictExecutionOrder: true,
          comments: false,
          codeSplitting: { groups: [{ name: 'dova', test: () => true }] },
          chunkFileNames: '[name].js',
          entryFileNames: '[name].ts',
        },
      },
    },
  });
  return new Map(output.map((chunk) => [folder + chunk.fileName, chunk]));
}
