import { harmlessAddress, type Links } from '../links.ts';

export class PageLinks implements Links {
  async open(address: string): Promise<boolean> {
    const href = harmlessAddress(address);
    if (href === null) return false;
    const link = document.createElement('a');
    Object.assign(link, { href, target: '_blank', rel: 'noopener noreferrer' }).click();
    return true;
  }
}
