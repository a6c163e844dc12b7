/**
 * This machine, or an address of a network at home, as the URL class writes it. No name: a stranger's network could make
 * it lead anywhere.
 */
export function isLocalOrPrivateHost(host: string): boolean {
  return /^(localhost|(127|10|192\.168|172\.(1[6-9]|2\d|3[01]))\.[\d.]+)$/.test(host);
}
