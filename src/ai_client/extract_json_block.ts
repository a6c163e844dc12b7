/** Models like to wrap their JSON in a fence, with talk around it. */
export function extractJsonBlock(text: string): string {
  return (/```(?:json)?\s*([\s\S]*?)\s*```/.exec(text)?.[1] ?? text).trim();
}
