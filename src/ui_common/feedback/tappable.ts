/** Finds whatever answers a press. */
export const tappable =
  'a, button, input, label, [tabindex="0"], [role="menuitem"], [role="option"], [role="tab"], [role="radio"], td[aria-selected], li[data-item], [data-pressable]';
