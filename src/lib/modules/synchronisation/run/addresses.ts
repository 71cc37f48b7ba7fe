import type { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { MissingAddress, SyncHelper } from '#lib/actions/framework/sync-helper';
import { readValue } from './read-value';

interface TableAddresses {
  pull: string;
  /** Empty when the project names none, which only matters when there is something to send. */
  post: string;
  put: string;
}

/** Where the documents of each table go and come from, known before anything is sent. */
export class Addresses {
  private readonly origins: Set<string>;

  private constructor(
    private readonly tables: Map<string | null, TableAddresses>,
    { mediaBaseUrl, mediaUrlTransform }: Synchronization,
  ) {
    const urls = [...tables.values()].flatMap((addresses) => Object.values(addresses) as string[]);
    const mediaUrls = mediaUrlTransform?.match(/https?:\/\/[^/\s'"`?#]+/g) ?? [mediaBaseUrl ?? ''];
    this.origins = new Set([...urls, ...mediaUrls].filter(Boolean).map(getOrigin));
  }

  /** Fails when an expression does, or when it is not said where documents come from. */
  static async find(
    tables: readonly SyncTable[],
    sync: Synchronization,
    context: object,
  ): Promise<Addresses> {
    const found = new Map<string | null, TableAddresses>();
    for (const table of tables) {
      found.set(table.name, {
        pull: await getPullUrl(table, context),
        post: await getUrl(table.postUrl, table.postSuffix, table.postSuffixEvaluate),
        put: await getUrl(table.putUrl, table.putSuffix, table.putSuffixEvaluate),
      });
    }
    return new Addresses(found, sync);
  }

  get(table: string, request: keyof TableAddresses): string {
    const url = this.tables.get(table)?.[request];
    if (!url) {
      throw new MissingAddress();
    }
    return url;
  }

  /** Whether the project itself names the server. Credentials go to no other, whatever documents say. */
  isConfigured(url: string): boolean {
    return this.origins.has(getOrigin(url));
  }
}

async function getPullUrl(table: SyncTable, context: object): Promise<string> {
  if (!table.pullUrl && !table.pullSuffix) {
    const message = `No pull url defined for table ${table.name}`;
    console.error(message);
    throw new Error(message);
  }
  return getUrl(table.pullUrl, table.pullSuffix, table.pullSuffixEvaluate, context);
}

async function getUrl(
  url: string | null,
  suffix: string | null,
  evaluate: boolean,
  context: object = {},
): Promise<string> {
  try {
    // Where there is none, an expression would take the one of the browser.
    const bindings = { document: undefined, ...context };
    const urls = SyncHelper.getUrlWithSuffix(url, suffix, evaluate, bindings);
    return (await readValue(urls)) ?? '';
  } catch (error) {
    if (error instanceof MissingAddress) {
      return '';
    }
    throw error;
  }
}

function getOrigin(url: string): string {
  return URL.canParse(url, location.href) ? new URL(url, location.href).origin : url;
}
