/** From where the servers can be reached, as the operator's settings say. */
export interface Reach {
  host: string;
  /** The address that people use, where a proxy stands before the servers. */
  address?: string;
  /** Further sites whose pages may ask. */
  origins: string[];
  /** Whether others than this machine's users reach the servers. */
  isOpen: boolean;
}

export function readReach({ HOST, ADDRESS, ORIGINS }: NodeJS.ProcessEnv): Reach {
  const host = HOST || 'localhost';
  const [address] = readAddresses('ADDRESS', ADDRESS);
  const sites = readAddresses('ORIGINS', ORIGINS);
  const names = [host, ...[...sites, ...(address ? [address] : [])].map((each) => each.hostname)];
  return {
    host,
    address: address && address.origin + address.pathname.replace(/\/+$/, ''),
    origins: sites.map(({ origin }) => origin),
    isOpen: !names.every((name) => /^(localhost|127\..*|\[?::1\]?)$/.test(name)),
  };
}

/** Addresses as they are copied from a browser. */
function readAddresses(setting: string, text = ''): URL[] {
  return text
    .split(/[\s,]+/)
    .filter(Boolean)
    .map((each) => {
      if (!/^https?:\/\//i.test(each) || !URL.canParse(each)) {
        throw new Error(`${setting}: "${each}" is no address such as https://player.example`);
      }
      return new URL(each);
    });
}
