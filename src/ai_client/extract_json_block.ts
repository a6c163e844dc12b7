/** The JSON in an answer. Models like to wrap it in a fence, with talk around it. */
export function extractJsonBlock(text: string): string {
  return (/```(?:json)?\s*([\s\S]*?)\s*```/.exec(text)?.[1] ?? text).trim();
}
