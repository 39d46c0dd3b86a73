import { messages } from '@/host'

type Question = Parameters<typeof messages.ask>[0]

/** Asks before something that cannot be undone: `if (!(await confirm('确认删除该品牌嘛？'))) return`. */
export async function confirm(question: string | Question): Promise<boolean> {
  const whole = typeof question === 'string' ? { title: '提示', content: question } : question
  const confirmColour = /删除|作废|清除/.test(whole.content) ? 'var(--ui-alarm)' : undefined
  return (await messages.ask({ confirmColour, ...whole })).confirmed
}
