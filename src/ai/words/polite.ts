/** Words before a request, whatever it is for. */
export const politeWords =
  '请(?!.{0,4}假|[客教求示柬])问?你?|麻烦你?|劳驾|帮忙|帮我|给我(?!妈|爸)|替我|你?能不能|你?可不可以|另外|顺便|然后|还有';
/** Words behind a request. */
export const politeEnd = String.raw`(?:[吧呀啊哦哈嘛哟啦]|(?<!花)呗|谢谢你?|麻烦了|[\s,，。!！~])`;
