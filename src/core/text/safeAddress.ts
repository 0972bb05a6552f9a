/** The address, unless it stands for code: then an empty text. Records may hold what strangers have typed. */
export function safeAddress(address: string): string {
  try {
    const { protocol } = new URL(address, document.baseURI);
    return protocol === 'javascript:' || protocol === 'vbscript:' ? '' : address;
  } catch {
    return address;
  }
}
