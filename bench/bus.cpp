// Messages from one thread to another: the bus's own queue beside ZeroMQ's in-process push and pull, both carrying a
// pointer to a message. Copying a request: through its byte form, as the resource manager does, beside a plain copy.
// And reading the replies of devices on a serial line, beside the replies that ten devices send.
#include <benchmark/benchmark.h>
#include <zmq.h>

#include <thread>

#include "devices/bus/inproc/InprocContext.h"
#include "devices/bus/messages/MessageCodec.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/bus/tests/ScriptedVexaUnit.h"
#include "devices/bus/vexa/Round.h"

using namespace Kavrel::Orvo;

namespace {

constexpr int Burst = 100000;

void InprocQueue(benchmark::State& state) {
  Clock const clock;
  InprocContext context(clock);
  BlockingQueue pullQueue, pushQueue;
  auto const pull = context.Bind("inproc://bench", pullQueue);
  auto const push = context.Connect("inproc://bench", pushQueue);
  MessagePtr const message = std::make_shared<Read>(1, 2, 11111);
  for (auto _ : state) {
    std::jthread const sender([&] {
      for (int i = 0; i < Burst; ++i) push.Send(message);
    });
    for (int i = 0; i < Burst; ++i) benchmark::DoNotOptimize(pullQueue.Take());
  }
  state.SetItemsProcessed(state.iterations() * Burst);
}
BENCHMARK(InprocQueue)->UseRealTime()->Unit(benchmark::kMillisecond);

void ZeroMqInproc(benchmark::State& state) {
  void* const context = zmq_ctx_new();
  void* const pull = zmq_socket(context, ZMQ_PULL);
  void* const push = zmq_socket(context, ZMQ_PUSH);
  zmq_bind(pull, "inproc://bench");
  zmq_connect(push, "inproc://bench");
  MessagePtr const message = std::make_shared<Read>(1, 2, 11111);
  for (auto _ : state) {
    std::jthread const sender([&] {
      for (int i = 0; i < Burst; ++i) {
        auto* const sent = new MessagePtr(message);
        zmq_send(push, &sent, sizeof(sent), 0);
      }
    });
    for (int i = 0; i < Burst; ++i) {
      MessagePtr* received = nullptr;
      zmq_recv(pull, &received, sizeof(received), 0);
      benchmark::DoNotOptimize(*received);
      delete received;
    }
  }
  state.SetItemsProcessed(state.iterations() * Burst);
  zmq_close(push);
  zmq_close(pull);
  zmq_ctx_term(context);
}
BENCHMARK(ZeroMqInproc)->UseRealTime()->Unit(benchmark::kMillisecond);

Read const Poll(1, 2, 11111,
                {Property::Psd0X, Property::Psd0Y, Property::IncXY, Property::Temperature,
                 Property::BatteryPercentage});

void CopyReadThroughCodec(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(MessageFactory::Decode(MessageBuilder::Encode(Poll)));
}
BENCHMARK(CopyReadThroughCodec);

void CloneRead(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(Poll.Clone());
}
BENCHMARK(CloneRead);

// In pieces of 64 bytes, as they come from the radio.
void VexaReplies(benchmark::State& state) {
  using namespace Vexa;
  bool const isBinary = state.range(0);
  QByteArray stream;
  for (int i = 0; i < 1000; ++i) {
    auto const type = i % 10 == 0 ? VexaMessageType::Inf : VexaMessageType::Rvf;
    stream += ScriptedVexaUnit{.Serial = i}.Answer(VexaMessageFactory::MakeParameterlessGlobal(type).Encode(isBinary));
  }
  Round round;
  std::size_t replies = 0;
  for (auto _ : state) {
    for (qsizetype i = 0; i < stream.size(); i += 64) round.Feed(stream.mid(i, 64));
    replies += round.Replies.size();
    round.Clear();
  }
  constexpr int TenUnits = 10 * 4;  // replies a second
  using benchmark::Counter;
  state.counters["replies"] = Counter(static_cast<double>(replies), Counter::kIsRate);
  state.counters["times_ten_units"] = Counter(static_cast<double>(replies) / TenUnits, Counter::kIsRate);
}
BENCHMARK(VexaReplies)->ArgName("binary")->Arg(0)->Arg(1);

}  // namespace

BENCHMARK_MAIN();
