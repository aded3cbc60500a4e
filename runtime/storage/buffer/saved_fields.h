// Writing and reading fields by their C++ type, so that a record lists its fields once for both directions.
#pragma once

#include "runtime/storage/buffer/buffer.h"

namespace skl {

struct SavedFieldWriter {
    void operator()(const auto&... fields) const { (write(fields), ...); }

    void write(bool value) const { buffer.WriteFlag(value); }
    void write(uint16_t value) const { buffer.WriteInt16(static_cast<int16_t>(value)); }
    void write(int32_t value) const { buffer.WriteInt32(value); }
    void write(uint32_t value) const { buffer.WriteUInt32(value); }
    void write(float value) const { buffer.WriteFloat(value); }
    void write(double value) const { buffer.WriteDouble(value); }
    void write(const std::string& text) const { buffer.WriteString(text); }

    IBuffer& buffer;
};

struct SavedFieldReader {
    void operator()(auto&... fields) const { (read(fields), ...); }

    void read(bool& value) const { value = buffer.ReadFlag(); }
    void read(uint16_t& value) const { value = buffer.ReadInt16(); }
    void read(int32_t& value) const { value = buffer.ReadInt32(); }
    void read(uint32_t& value) const { value = buffer.ReadUInt32(); }
    void read(float& value) const { value = buffer.ReadFloat(); }
    void read(double& value) const { value = buffer.ReadDouble(); }
    void read(std::string& text) const { text = buffer.ReadString(); }

    IBuffer& buffer;
};

}  // namespace skl
